#pragma once

#include "core/maths.h"

#include <array>

// The gust that meets a fast car where the place changes: under a bridge, along a stand.
class WindSound
{
public:
    void Load(); // of the player's own car; others have none
    // The kind of place is the effect map's, 0 to 3.
    void Update(int kind, const Vector3& position, const Vector3& velocity);

private:
    std::array<int, 4> samples_{}; // by speed
    int kind_ = 0;
};
