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
    bool placed = false; // stands somewhere in the world; always mono
    bool loop = false;
};

// A decoded sound that any number of channels can play.
struct Sample
{
    SampleKind kind;
    int rate = 0; // frames per second
    uint32_t frames = 0;

    // Taken over by a channel when it starts.
    int volume = 255;
    int priority = 1;
    float minDistance = 1.0f; // up to here the sound is at its loudest

    // In the 16-bit range. One more frame stands behind the end, for reading between
    // frames: the first one again for a loop, else silence. `right` is empty for mono.
    std::vector<float> left;
    std::vector<float> right;
};
using SampleRef = std::shared_ptr<Sample>;

// Decodes a WAV or Ogg Vorbis file; null when that is not possible.
SampleRef LoadSample(std::span<const std::byte> file, SampleKind kind);
} // namespace platform
