#pragma once

#include <cstddef>
#include <vector>

// Sound on its way into a file.
struct Sound
{
    int rate = 44100;
    int channels = 1;
    std::vector<float> samples; // channels in turns, -1 to 1

    size_t Frames() const { return samples.size() / channels; }
};
