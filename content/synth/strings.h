#pragma once

#include "synth/wave.h"

// A plucked string, as it leaves the pick-up.
struct Pluck
{
    float hertz = 110.0f;
    float seconds = 1.0f;
    float ringSeconds = 4.0f; // until a thousandth is left
    float brightness = 0.6f;  // 0 to 1
    float strength = 1.0f;
};
Wave PluckString(const Pluck& pluck, Noise& noise);

// A string whose hand lies on the bridge: a short, dark knock.
Wave PalmMute(float hertz, float strength, Noise& noise);

// An amplifier driven far into distortion, and the box of loudspeakers behind it.
void PlayThroughAmp(Wave& guitar, float drive);
// The same for a bass: a little dirt, and all of its low end.
void PlayThroughBassAmp(Wave& bass);
