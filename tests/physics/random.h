#pragma once

#include "core/maths.h"

#include <random>

// The same numbers on every machine.
class Random
{
public:
    explicit Random(uint32_t seed) : generator_(seed) {}

    float Between(float low, float high)
    {
        return low + (high - low) * static_cast<float>(generator_() >> 8) / (1 << 24);
    }
    int Below(int end) { return static_cast<int>(generator_() % end); }
    bool Chance(float chance) { return Between(0.0f, 1.0f) < chance; }
    Vector3 Point(float size) { return {Between(-size, size), Between(-size, size), Between(-size, size)}; }
    Matrix4 Pose(float size)
    {
        Matrix4 pose;
        MatrixRotationEuler(pose, Between(-3.1f, 3.1f), Between(-3.1f, 3.1f), Between(-3.1f, 3.1f));
        pose.SetTranslation(Point(size));
        return pose;
    }

private:
    std::mt19937 generator_;
};
