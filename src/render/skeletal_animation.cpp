#include "render/skeletal_animation.h"

#include <algorithm>
#include <limits>

namespace
{
// For all bones together: ten minutes for a driver.
constexpr size_t kMaxPoses = 1 << 16;

struct Key
{
    int32_t time;
    Vector3 position;
    Quaternion rotation;

    Matrix4 Pose() const
    {
        Matrix4 pose;
        MatrixFromQuaternion(pose, rotation);
        pose.SetTranslation(position);
        return pose;
    }
};

struct Bone
{
    int parent; // -1: none
    Matrix4 bind;
    std::vector<Key> keys;

    // Its pose relative to its parent: that of the last key up to this time, or of the first key before that.
    Matrix4 PoseAt(int64_t time) const
    {
        const auto next = std::ranges::find_if(keys, [time](const Key& key) { return key.time > time; });
        if (keys.empty())
            return {};
        return (next == keys.begin() ? next : std::prev(next))->Pose();
    }
};

std::vector<Bone> ReadBones(ByteReader& file, size_t count)
{
    std::vector<Bone> bones(count);
    for (Bone& bone : bones)
    {
        const size_t keys = file.Read<uint32_t>("a bone's keys");
        bone.parent = file.Read<int32_t>("a bone's parent");
        if (bone.parent < -1 || bone.parent >= static_cast<int>(count))
            file.Refuse("parent %d of %zu bones", bone.parent, count);
        bone.bind = file.Read<Matrix4>("a bone's bind pose");
        bone.keys = file.ReadArray<Key>(keys, "keys");
    }
    return bones;
}

// Sorts parents before their children, whatever their order in the file.
std::vector<size_t> ParentsFirst(const ByteReader& file, const std::vector<Bone>& bones)
{
    std::vector<size_t> order;
    const auto addChildren = [&](int parent)
    {
        for (size_t i = 0; i < bones.size(); ++i)
            if (bones[i].parent == parent)
                order.push_back(i);
    };
    addChildren(-1);
    for (size_t i = 0; i < order.size(); ++i)
        addChildren(static_cast<int>(order[i]));
    if (order.size() < bones.size())
        file.Refuse("%zu bones are their own ancestors", bones.size() - order.size());
    return order;
}

// The shortest time between two keys.
int64_t StepOf(const std::vector<Bone>& bones, int32_t start)
{
    int64_t step = std::numeric_limits<int32_t>::max();
    for (const Bone& bone : bones)
    {
        int64_t previous = start;
        for (const Key& key : bone.keys)
        {
            if (key.time > previous)
                step = std::min(step, key.time - previous);
            previous = key.time;
        }
    }
    return step;
}

// The frames in which anything moves, and the first one. A short step gives many frames, but no more poses.
std::vector<int64_t> FindPoseFrames(const std::vector<Bone>& bones, int32_t start, int64_t step,
                                    int64_t lastFrame)
{
    std::vector<int64_t> frames{0};
    for (const Bone& bone : bones)
        for (const Key& key : bone.keys)
            if (const int64_t frame = (int64_t{key.time} - start + step - 1) / step;
                frame > 0 && frame <= lastFrame)
                frames.push_back(frame);
    std::ranges::sort(frames);
    frames.erase(std::unique(frames.begin(), frames.end()), frames.end());
    return frames;
}
} // namespace

SkeletalAnimation::SkeletalAnimation(const std::string& path)
    : SkeletalAnimation(KCORE::File::ReadAll(path), path)
{
}

SkeletalAnimation::SkeletalAnimation(ByteView bytes, const std::string& path)
{
    ByteReader file(bytes, path);
    file.Take(4, "unused bytes");
    const size_t count = file.ReadCount(72, "bones");
    const auto start = file.Read<int32_t>("the start");
    const auto end = file.Read<int32_t>("the end");
    frameCount_ = file.Read<int32_t>("the frames");
    const int64_t length = int64_t{end} - start;
    if (count == 0)
        file.Refuse("expected bones");
    if (length < 0 || length > std::numeric_limits<int32_t>::max())
        file.Refuse("expected an end after the start %d, found %d", start, end);

    const std::vector<Bone> bones = ReadBones(file, count);
    boneCount_ = static_cast<int>(count);
    length_ = static_cast<int32_t>(length);
    step_ = StepOf(bones, start);
    poseFrames_ = FindPoseFrames(bones, start, step_, length / step_);
    if (poseFrames_.size() * count > kMaxPoses)
        file.Refuse("expected at most %zu poses for %zu bones, found %zu", kMaxPoses / count, count,
                    poseFrames_.size());

    poses_.resize(poseFrames_.size() * count);
    const std::vector<size_t> order = ParentsFirst(file, bones);
    std::vector<Matrix4> places(count);
    for (size_t pose = 0; pose < poseFrames_.size(); ++pose)
        for (const size_t i : order)
        {
            places[i] = bones[i].PoseAt(start + step_ * poseFrames_[pose]);
            if (bones[i].parent != -1)
                MatrixMultiplyAffine(places[i], places[i], places[bones[i].parent]);
            MatrixMultiplyAffine(poses_[pose * count + i], bones[i].bind, places[i]);
        }
}

size_t SkeletalAnimation::PoseAt(SampleMode mode, float t) const
{
    if (length_ == 0)
        return 0;
    int64_t time = 0; // from the start
    if (mode == FROM_START_TO_END)
        time = static_cast<int64_t>(std::clamp(t, 0.0f, 1.0f) * static_cast<float>(length_ - 1));
    else
        time = std::llrint(t * static_cast<float>(mode == LENGTHS ? length_ : frameCount_));
    if (mode == LENGTHS || mode == FRAME_COUNTS_REPEATED)
        time = (time % length_ + length_) % length_;
    const int64_t frames = length_ / step_ + 1, frame = std::max<int64_t>(time, 0) / step_ % frames;
    return std::ranges::upper_bound(poseFrames_, frame) - poseFrames_.begin() - 1;
}

void SkeletalAnimation::Sample(SampleMode mode, const Matrix4& place, float t,
                               std::span<Matrix4> skinMatrices) const
{
    const int count = std::min(static_cast<int>(skinMatrices.size()), boneCount_);
    MatrixMultiplyAffine(skinMatrices.data(), &poses_[PoseAt(mode, t) * boneCount_], place, count);
}
