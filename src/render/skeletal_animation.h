#pragma once

#include "core/byte_reader.h"
#include "core/maths.h"
#include "render/file_cache.h"

#include <cstdint>
#include <span>
#include <string>
#include <vector>

// A .ksa file: the movement of a skin's bones over time.
class SkeletalAnimation
{
public:
    // The unit of `t`.
    enum SampleMode
    {
        FROM_START_TO_END = 0, // 0 to 1, clamped
        LENGTHS = 1,           // repeats
        FRAME_COUNTS = 2,
        FRAME_COUNTS_REPEATED = 3,
    };

    explicit SkeletalAnimation(const std::string& path);
    SkeletalAnimation(ByteView bytes, const std::string& path);

    int BoneCount() const { return boneCount_; }

    // Writes one matrix per bone, as far as there is room. They carry the skin from its bind pose to its pose
    // at that time, placed at `place`. Poses are not interpolated.
    void Sample(SampleMode mode, const Matrix4& place, float t, std::span<Matrix4> skinMatrices) const;

private:
    size_t PoseAt(SampleMode mode, float t) const;

    int boneCount_ = 0;
    int32_t length_ = 0;              // time units from start to end
    int32_t frameCount_ = 0;          // from the file, for the modes that count frames
    int64_t step_ = 1;                // time units between two frames
    std::vector<int64_t> poseFrames_; // the first frame of each pose
    std::vector<Matrix4> poses_;      // relative to the bind pose; pose by pose, bone by bone
};

using AnimationCache = FileCache<SkeletalAnimation>;
