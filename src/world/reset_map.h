#pragma once

#include "core/maths.h"
#include "world/cell_map.h"

#include <string>

// Areas that are out of bounds. Bit 0 resets a car or a thrown driver to the track at once, even high up in
// the air; bit 1 ends a stunt.
class ResetMap
{
public:
    // Reads resetmap.4b and resetmap.ked from the folder. Without the first, nothing is out of bounds.
    void Load(const std::string& folder);
    int Lookup(const Vector3& position) const; // 0 outside the map

private:
    static constexpr int kSide = 256;

    CellMap cells_;
    Vector2 corner_{-1000, 1000}; // x and z of the first cell
    Vector2 scale_{0.128f, -0.128f};
};
