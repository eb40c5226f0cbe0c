#pragma once

#include "core/byte_reader.h"
#include "core/maths.h"
#include "render/file_cache.h"

#include <cstdint>
#include <span>
#include <string>
#include <vector>

// A .ksa file: how the bones of a skin move in the course of time.
class SkeletalAnimation
{
public:
    // What `t` counts.
    enum SampleMode
    {
        FROM_START_TO_END = 0, // 0 to 1, and stays at either end
        LENGTHS = 1,           // repeats
        FRAME_COUNTS = 2,
        FRAME_COUNTS_REPEATED = 3,
    };

    explicit SkeletalAnimation(const std::string& path);
    SkeletalAnimation(ByteView bytes, const std::string& path);

    int BoneCount() const { return boneCount_; }

    // Writes one matrix for each bone, as far as there is room: what carries the skin from its
    // bind pose into the pose of that time, at `place`. Poses are not blended.
    void Sample(SampleMode mode, const Matrix4& place, float t, std::span<Matrix4> skinMatrices) const;

private:
    size_t PoseAt(SampleMode mode, float t) const;

    int boneCount_ = 0;
    int32_t length_ = 0;              // time from start to end
    int32_t frameCount_ = 0;          // the file's own, for the modes that count them
    int64_t step_ = 1;                // time between two frames
    std::vector<int64_t> poseFrames_; // from which each pose is shown
    std::vector<Matrix4> poses_;      // from the bind pose, one after the other, bone after bone
};

using AnimationCache = FileCache<SkeletalAnimation>;
