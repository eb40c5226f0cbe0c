/*
 * Plans the scenes that both engines build, and sums up their runs. Each plan holds an uneven
 * ground and lists of bodies and joints, with heights taken from GroundHeight. Random values come
 * from a generator with a fixed seed, so a plan is the same each time. The same PushAt serves both
 * engines while they run.
 */
#include "physics/plan.h"

#include "support/ground.h"

#include <algorithm>
#include <cstdio>
#include <random>

namespace
{
CollisionMeshSource UnevenGround()
{
    CollisionMeshSource ground = GroundOfSquares(128, 1.5f, GroundHeight);
    // Moved to the grid before either engine gets the mesh, so both start from the same positions.
    for (auto& vertex : ground.vertices)
        vertex.position = OnCollisionGrid(vertex.position);
    return ground;
}

// Eleven boxes and ten joints, with the feet at this point.
void AddRagdoll(PlannedScene& scene, const Vector3& feet, const Vector3& velocity)
{
    // Joints use indices into the whole scene. In the pile-up the first ragdoll starts at 158,
    // after 8 cars and 150 crates, and the next one at 169.
    const int first = static_cast<int>(scene.bodies.size());
    const auto bone = [&](const Vector3& half, float mass, const Vector3& place) {
        scene.bodies.push_back({half, mass, feet + place, velocity, 0.0f, false, true});
    };
    bone({0.10f, 0.12f, 0.10f}, 5.0f, {0.0f, 1.66f, 0.0f});  // head
    bone({0.20f, 0.16f, 0.12f}, 20.0f, {0.0f, 1.34f, 0.0f}); // chest
    bone({0.18f, 0.14f, 0.11f}, 15.0f, {0.0f, 1.02f, 0.0f}); // hips
    // Each side adds four bodies, two for the arm and then two for the leg: 3 to 6 on the first
    // side, 7 to 10 on the second. The joints below rely on this order.
    for (const float side : {-1.0f, 1.0f})
    {
        bone({0.05f, 0.14f, 0.05f}, 3.0f, {0.27f * side, 1.34f, 0.0f});
        bone({0.04f, 0.14f, 0.04f}, 2.0f, {0.27f * side, 1.04f, 0.0f});
        bone({0.07f, 0.21f, 0.07f}, 8.0f, {0.10f * side, 0.66f, 0.0f});
        bone({0.05f, 0.20f, 0.05f}, 4.0f, {0.10f * side, 0.23f, 0.0f});
    }
    const auto join = [&](int a, int b, const Vector3& place, bool isHinge)
    {
        scene.joints.push_back({first + a, first + b, feet + place,
                                isHinge ? Vector3{1, 0, 0} : Vector3{0, 1, 0}, isHinge,
                                isHinge ? 1.2f : 0.7f});
    };
    join(1, 0, {0.0f, 1.52f, 0.0f}, false);
    join(2, 1, {0.0f, 1.17f, 0.0f}, false);
    for (const int side : {0, 1})
    {
        const float x = side == 0 ? -1.0f : 1.0f;
        // 3 or 7, the upper arm of this side; the leg begins two further on.
        const int arm = 3 + 4 * side;
        join(1, arm, {0.27f * x, 1.47f, 0.0f}, false);
        join(arm, arm + 1, {0.27f * x, 1.19f, 0.0f}, true);
        join(2, arm + 2, {0.10f * x, 0.88f, 0.0f}, false);
        join(arm + 2, arm + 3, {0.10f * x, 0.44f, 0.0f}, true);
    }
}
} // namespace

float GroundHeight(float x, float z)
{
    // The three waves add up to at most 0.73 m above or below zero.
    return 0.6f * std::sin(0.11f * x) * std::cos(0.13f * z) + 0.08f * std::sin(0.9f * x + 0.7f * z) +
           0.05f * std::sin(2.3f * x - 1.9f * z);
}

Vector3 PushAt(const Vector3& position, float push)
{
    const Vector3 inward{-position.x, 0.0f, -position.z};
    // The added 0.1 m avoids a division by zero at the centre and lets the force fade there. A
    // push of 12,000 N is about 11,946 N at 22 m, but only 6,000 N at 0.1 m.
    return push == 0.0f ? Vector3{} : inward * (push / (Length(inward) + 0.1f));
}

PlannedScene PileUp()
{
    PlannedScene scene{UnevenGround(), {}, {}};
    std::mt19937 random(4);
    const auto between = [&](float low, float high)
    { return low + (high - low) * static_cast<float>(random() >> 8) / (1 << 24); };

    for (int i = 0; i < 8; ++i)
    {
        // An eighth of a circle per car, from 22 m to 36 m out, so that they reach the heap one
        // after another.
        const float angle = 0.785398f * i, distance = 22.0f + 2.0f * i;
        const Vector3 outward{std::cos(angle), 0.0f, std::sin(angle)};
        const Vector3 place = outward * distance;
        scene.bodies.push_back({.half = {0.9f, 0.6f, 2.1f},
                                .mass = 1500.0f,
                                .position = {place.x, GroundHeight(place.x, place.z) + 1.0f, place.z},
                                .velocity = outward * -12.0f,
                                .push = 12000.0f,
                                .isCar = true});
    }
    for (int i = 0; i < 150; ++i)
    {
        // The order of the calls to between decides what each crate gets. An additional call or a
        // different order would change the whole scene from there on.
        const float size = between(0.25f, 0.6f), x = between(-14.0f, 14.0f), z = between(-14.0f, 14.0f);
        scene.bodies.push_back({.half = {size, size * between(0.6f, 1.0f), size},
                                .mass = between(20.0f, 800.0f),
                                .position = {x, GroundHeight(x, z) + size, z},
                                .rests = true});
    }
    for (int i = 0; i < 4; ++i)
    {
        const float x = -9.0f + 6.0f * i, z = 10.0f;
        AddRagdoll(scene, {x, GroundHeight(x, z) + 2.0f, z}, {between(-2.0f, 2.0f), 5.0f, -9.0f});
    }
    return scene;
}

PlannedScene RestingCrates(int count)
{
    PlannedScene scene{UnevenGround(), {}, {}};
    for (int i = 0; i < count; ++i)
    {
        // Rows of 32 with 2.5 m between centres. Crate 33 is the second of the second row, at x =
        // -37.5 and z = -37.5.
        const float x = 2.5f * (i % 32) - 40.0f, z = 2.5f * (i / 32) - 40.0f;
        scene.bodies.push_back({.half = {0.5f, 0.5f, 0.5f},
                                .mass = 100.0f,
                                .position = {x, GroundHeight(x, z) + 0.5f, z},
                                .rests = true});
    }
    return scene;
}

double SceneRun::AwakeSteps() const
{
    double sum = 0.0;
    for (const StepRecord& step : steps_)
        sum += step.awake;
    // At least one, since the result is used as a divisor and a scene may sleep from start to end.
    return std::max(sum, 1.0);
}

std::string SceneRun::Summary(const std::string& name) const
{
    std::vector<float> times;
    double contacts = 0.0;
    for (const StepRecord& step : steps_)
    {
        times.push_back(step.microseconds);
        contacts += step.contacts;
    }
    std::sort(times.begin(), times.end());
    char text[200];
    // The typical time is the median, so a few slow steps hardly affect it. Of 1000 sorted times,
    // it takes number 500 and, for the slowest hundredth, number 990, counted from zero. At least
    // one step must have been recorded.
    std::snprintf(text, sizeof text,
                  "%s: a step takes %.0f us, 1 in 100 %.0f us; %.0f bodies awake, %.0f contacts",
                  name.c_str(), times[times.size() / 2], times[times.size() * 99 / 100],
                  AwakeSteps() / steps_.size(), contacts / steps_.size());
    return text;
}
