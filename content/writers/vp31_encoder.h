#pragma once

#include "core/byte_reader.h"

#include <cstdint>
#include <memory>
#include <span>

// Compresses pictures for a VP31 film. The sides must be multiples of 16.
class Vp31Encoder
{
public:
    // Quality goes from 0 to 63.
    Vp31Encoder(int width, int height, int framesPerSecond, int quality);
    ~Vp31Encoder();

    // ARGB words, top row first. Empty when the picture has not changed.
    Bytes Encode(std::span<const uint32_t> picture);

private:
    struct State;
    std::unique_ptr<State> state_;
};
