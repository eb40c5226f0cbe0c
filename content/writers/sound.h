#pragma once

#include <cstddef>
#include <vector>

// Uncompressed sound, before it is written to a file.
struct Sound
{
    int rate = 44100;
    int channels = 1;
    std::vector<float> samples; // interleaved, -1 to 1

    size_t Frames() const { return samples.size() / channels; }
};
