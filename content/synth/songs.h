#pragma once

#include "writers/sound.h"

// The pieces of a band that has more petrol than lessons. All can be played as a loop.
namespace songs
{
Sound RustParade();    // for the title: a slow swagger
Sound GravelTeeth();   // for races
Sound GravelTrailer(); // sixteen bars of it, with a new idea every four

inline constexpr float kGravelBeatsPerMinute = 176.0f;
} // namespace songs
