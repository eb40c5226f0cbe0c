#pragma once

#include "synth/studio.h"

#include <string_view>
#include <vector>

// One bar of drums: a letter for each sixteenth. "X" is a strong hit, "x" a soft one, "o"
// an open hi-hat.
struct Groove
{
    std::string_view kick, snare, hat;
};

// Some bars in which the band keeps to one idea. Riff and melody are repeated as often as
// they fit; they have a word for each eighth.
struct Section
{
    int bars;
    Groove groove;
    std::string_view riff{};   // frets of the low string, played as power chords; "0m" is muted
    std::string_view melody{}; // "E4"; may be empty
    bool crash = true;         // on the first beat
    bool fill = true;          // over the toms in the last half bar
    bool bass = true;
    bool guitars = true; // else the bass has the riff to itself
};

// Two guitars, bass, drums and a lead guitar, all in the same garage.
Sound PlaySong(const std::vector<Section>& sections, float beatsPerMinute, uint32_t seed);
