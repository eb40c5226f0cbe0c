#include "shapes/racing_line.h"

#include <algorithm>

std::vector<float> RacingLine(std::span<const Station> stations, std::span<const float> room)
{
    constexpr int kPasses = 1000;
    constexpr float kPull = 0.3f; // above a third it becomes unstable

    const size_t count = stations.size();
    std::vector<float> aside(count, 0.0f);
    const auto point = [&](size_t i)
    {
        const size_t station = i % count;
        return stations[station].At(aside[station]);
    };
    // Like a flexible strip of wood between the edges of the road: each point moves against the change of
    // curvature there, the fourth difference of the line.
    for (int pass = 0; pass < kPasses; ++pass)
        for (size_t i = 0; i < count; ++i)
        {
            const Vector3 strain = point(i + count - 2) - 4 * point(i + count - 1) + 6 * point(i) -
                                   4 * point(i + 1) + point(i + 2);
            const Vector3& right = stations[i].right;
            const float push = right.x * strain.x + right.z * strain.z;
            aside[i] = std::clamp(aside[i] - kPull * push, -room[i], room[i]);
        }
    return aside;
}
