#pragma once

#include "core/byte_reader.h"

#include <cstdint>
#include <memory>
#include <span>

// Encodes frames for a VP31 film. Width and height must be multiples of 16.
class Vp31Encoder
{
public:
    // Quality ranges from 0 to 63.
    Vp31Encoder(int width, int height, int framesPerSecond, int quality);
    ~Vp31Encoder();

    // ARGB pixels, top row first. Returns nothing if the frame is unchanged.
    Bytes Encode(std::span<const uint32_t> argb);

private:
    struct State;
    std::unique_ptr<State> state_;
};
