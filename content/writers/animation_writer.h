#pragma once

#include "core/byte_reader.h"
#include "core/maths.h"

#include <cstdint>
#include <vector>

// How bones move: what a .ksa file says.
struct AnimationSource
{
    struct Key
    {
        int32_t time = 0;
        Vector3 position{}; // relative to the parent, as the rotation
        Quaternion rotation{};
    };
    struct Bone
    {
        int parent = -1;
        Matrix4 bind{}; // from the skin's own space into the bone's
        std::vector<Key> keys{};
    };

    int32_t start = 0;
    int32_t end = 0; // the last pose that is shown lies one before it
    int32_t frameCount = 0;
    std::vector<Bone> bones{};
};

Bytes WriteAnimation(const AnimationSource& source);
