#pragma once

#include "core/byte_reader.h"
#include "writers/sound.h"

#include <vector>

struct Film
{
    int width = 0;
    int height = 0;
    int framesPerSecond = 25;
    std::vector<Bytes> frames; // from a Vp31Encoder
    Sound sound;               // may be empty
};

// An AVI file with each frame next to its share of the sound.
Bytes WriteAvi(const Film& film);
