#pragma once

#include "core/maths.h"
#include "world/cell_map.h"

#include <string>

// What a place sounds like, as numbers over the whole ground: echo and wind.
class EffectMap
{
public:
    // Reads effectmap.4b in the folder. Without it every place is 0.
    void Load(const std::string& folder);
    // The number of the ground below the place, at most `length` metres down.
    int Sample(const Vector3& position, float length) const;

private:
    CellMap cells_;
};
