#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace platform
{
struct SampleKind
{
    bool placed = false; // has a position in the world; always mono
    bool loop = false;
};

// A decoded sound that any number of channels can play.
struct Sample
{
    SampleKind kind;
    int rate = 0; // frames per second
    uint32_t frames = 0;

    // Copied to a channel when it starts.
    int volume = 255;
    int priority = 1;
    float minDistance = 1.0f; // full volume up to this distance

    // In the 16-bit range, with one extra frame at the end for interpolation: the first one again for a loop,
    // otherwise silence. `right` is empty for mono.
    std::vector<float> left;
    std::vector<float> right;
};
using SampleRef = std::shared_ptr<Sample>;

// Decodes a WAV or Ogg Vorbis file. Null on failure.
SampleRef LoadSample(std::span<const std::byte> file, SampleKind kind);
} // namespace platform
