#pragma once

#include "core/maths.h"

#include <array>

// The gust of wind when a fast car passes under a bridge or along a grandstand.
class WindSound
{
public:
    void Load(); // only for the player's own car
    // `kind` is the kind of place from the effect map, 0 to 3.
    void Update(int kind, const Vector3& position, const Vector3& velocity);

private:
    std::array<int, 4> samples_{}; // by speed
    int kind_ = 0;
};
