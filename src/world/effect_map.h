#pragma once

#include "core/maths.h"
#include "world/cell_map.h"

#include <string>

// Sound properties of the ground, as numbers on a map: echo and wind.
class EffectMap
{
public:
    // Reads effectmap.4b from the folder. Without the file every value is 0.
    void Load(const std::string& folder);
    // The value at the ground below a position, at most `length` metres down.
    int Sample(const Vector3& position, float length) const;

private:
    CellMap cells_;
};
