#pragma once

#include "core/byte_reader.h"
#include "core/maths.h"

#include <cstdint>
#include <vector>

// Bone animation: the contents of a .ksa file.
struct AnimationSource
{
    struct Key
    {
        int32_t time = 0;
        Vector3 position{}; // relative to the parent, like the rotation
        Quaternion rotation{};
    };
    struct Bone
    {
        int parent = -1;
        Matrix4 bind{}; // from model space to bone space
        std::vector<Key> keys{};
    };

    int32_t start = 0;
    int32_t end = 0; // one past the last pose shown
    int32_t frameCount = 0;
    std::vector<Bone> bones{};
};

Bytes WriteAnimation(const AnimationSource& source);
