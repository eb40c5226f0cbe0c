#pragma once

#include "core/maths.h"
#include "world/cell_map.h"

#include <string>

// Where nobody may be. Bit 0 puts a car or a thrown driver back on the road at once, however high
// above it he is; bit 1 ends a stunt.
class ResetMap
{
public:
    // Reads resetmap.4b and resetmap.ked in the folder. Without the first nothing is forbidden.
    void Load(const std::string& folder);
    int Lookup(const Vector3& position) const; // 0 outside

private:
    static constexpr int kSide = 256;

    CellMap cells_;
    Vector2 corner_{-1000, 1000}; // x and z of the first cell
    Vector2 scale_{0.128f, -0.128f};
};
