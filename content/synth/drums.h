#pragma once

#include "synth/wave.h"

#include <initializer_list>

// A bass drum, to give bangs some weight. `strength` runs from 0 to 1 and changes the timbre too.
Wave Kick(float strength);
// Felt more than heard: a drum skin that settles at this pitch and has died away after this many seconds.
Wave Thump(float hertz, float seconds);

// Something hard being struck: its partials are inharmonic.
struct Ring
{
    float hertz, loudness, seconds; // `seconds`: until -60 dB
};
Wave Strike(std::initializer_list<Ring> rings, float seconds);
