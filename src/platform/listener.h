#pragma once

#include <span>

namespace platform
{
struct Point3
{
    float x = 0.0f, y = 0.0f, z = 0.0f; // m, or m/s
};

// x is right, y up, z forward.
struct Listener
{
    Point3 position{};
    Point3 velocity{};
    Point3 forward{0.0f, 0.0f, 1.0f};
    Point3 up{0.0f, 1.0f, 0.0f};
};

// How a sound in the world reaches the speakers.
struct HeardSound
{
    float left, right; // gains
    float pitch;
};

// Gain per side for a sound straight ahead or without direction: half the power each.
constexpr float kCentreGain = 0.70710678f;

HeardSound Hear(std::span<const Listener> listeners, const Point3& position, const Point3& velocity,
                float minDistance);
} // namespace platform
