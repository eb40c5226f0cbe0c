#pragma once

#include "art/style.h"
#include "core/maths.h"

#include <span>

// A time of day: its sky and its light. Each has a table in database/tracks.txt, Data.Weather, with the same
// sun.
struct Daylight
{
    const char* name;   // in file names
    Vector3 towardsSun; // at night, towards the lamps
    Colour sunlight;

    Colour horizon, middle, overhead; // colours of the sky
    Vector3 towardsDisc;              // the sun or the moon as drawn in the sky
    Colour disc, halo;
    float glow = 0.55f, rays = 0.1f; // how bright the sky is around it
    float clear = 0.52f;             // cloud threshold, from 0 to 1
    Colour clouds = style::kPaper, cloudsNearSun = style::kPeach;
    float stars = 0.0f;
    float rainbow = 0.0f; // how visible it is, opposite the sun

    Colour hills, farHills, haze; // at the horizon
    bool hasPines = true;         // firs on the nearest hills
    Colour ground;                // below the horizon, as reflected in cars
    Colour leaves{1, 1, 1};       // multiplies the trees' colours
};

namespace days
{
extern const Daylight kEvening, kLakeEvening, kAfterRain, kNoon, kMorning, kNight, kMoonlight;
std::span<const Daylight* const> All();
} // namespace days
