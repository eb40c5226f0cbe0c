#pragma once

#include "core/mapped_property.h"
#include "core/maths.h"

// What is bright in a view glows; an explosion changes it for a moment.
struct BloomRecord
{
    Vector4 colour;
    float tolerance = 0.0f; // how bright it must be
    float scale = 0.0f;     // how much of it is taken
    float intensity = 1.0f; // of the glow on the screen
    Bool32 ofColours = true;
};

// The light of a place at one time of the day. The database shares all of it while the place is loaded,
// so that it can be tried out.
struct Weather
{
    Vector4 sunColor, ambientColor, specularColor;
    Vector4 skidmarkColor, particleColor;
    Vector3 sunPosition{0, 1, 0};
    Vector3 flarePosition{0, 1, 0};
    float sunIntensity = 1.0f, ambientIntensity = 0.0f, specularIntensity = 0.0f;
    float headLights = 0.0f;       // how brightly those of cars shine on the ground; 0 by day
    float maxOverBrighting = 1.0f; // lit surfaces may be so much brighter than their pictures
    float skyDomeOffset = 0.0f, horizonOffset = 0.0f; // turn the sky and the hills, in degrees

    BloomRecord bloom;
    // The colour filter: what is added and what is taken away, and how much of it.
    Vector4 globalColorAdd, globalColorSub;
    float globalAddIntensity = 0.0f, globalSubIntensity = 0.0f;
    float luminanceFilterAddIntensity = 0.0f, luminanceFilterSubIntensity = 0.0f;

    static const MappedProperty kFields[];
};
