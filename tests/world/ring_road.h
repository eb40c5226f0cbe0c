#pragma once

#include "writers/track_ai_writer.h"

#include <numbers>

// A circular track of 400 m around the origin, driven clockwise, in 40 sections, 14 m wide. The racing line
// is in the middle.
inline TrackAISource RingRoad()
{
    constexpr int kSections = 40;
    constexpr float kRadius = 200 / std::numbers::pi_v<float>, kHalfWidth = 7;
    TrackAISource road;
    road.routes.emplace_back();
    for (int i = 0; i < kSections; ++i)
    {
        const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / kSections;
        const Vector3 out{std::sin(angle), 0, std::cos(angle)};
        road.routes[0].sections.push_back(
            {out * (kRadius + kHalfWidth), out * (kRadius - kHalfWidth), out * kRadius});
    }
    return road;
}

// The point this many metres along the track, and this far to the right of its middle.
inline Vector3 OnRingRoad(float metres, float right = 0)
{
    const float radius = 200 / std::numbers::pi_v<float>, angle = metres / radius;
    return Vector3{std::sin(angle), 0, std::cos(angle)} * (radius - right);
}
