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

// An AVI file in which each picture follows the sound of its time.
Bytes WriteAvi(const Film& film);
