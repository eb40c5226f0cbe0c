#pragma once

#include "writers/sound.h"

// The pieces of a band that has more petrol than lessons. Songs can be played as a loop.
namespace songs
{
Sound RustParade();    // for the title: a slow swagger
Sound GravelTeeth();   // for races
Sound GravelTrailer(); // sixteen bars of it, with a new idea every four

Sound PodiumTune(); // six seconds for the first three; no loop, it fades away

inline constexpr float kGravelBeatsPerMinute = 176.0f;
} // namespace songs
