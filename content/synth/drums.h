#pragma once

#include "synth/wave.h"

#include <initializer_list>

// A drum kit in a garage. `strength` goes from 0 to 1 and changes the colour too.
Wave Kick(float strength);
Wave Snare(float strength, Noise& noise);
Wave Tom(float hertz, float strength, Noise& noise);
Wave HiHat(float strength, float seconds, Noise& noise);
Wave Crash(float strength, Noise& noise);
// Only felt: a skin that comes to rest at this pitch, and is gone after so many seconds.
Wave Thump(float hertz, float seconds);

// Something hard that was struck: it rings in tones that are no chord.
struct Ring
{
    float hertz, loudness, seconds; // until a thousandth is left
};
Wave Strike(std::initializer_list<Ring> rings, float seconds);
