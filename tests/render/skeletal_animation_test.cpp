#include "render/skeletal_animation.h"
#include "support/fatal.h"
#include "writers/animation_writer.h"

#include <array>
#include <numeric>

namespace
{
using Mode = SkeletalAnimation::SampleMode;

// A bone whose x at each key is the key's time.
AnimationSource::Bone BoneWithKeys(std::vector<int32_t> times, int parent = -1)
{
    AnimationSource::Bone bone{.parent = parent, .bind = {}, .keys = {}};
    for (const int32_t time : times)
        bone.keys.push_back({time, {static_cast<float>(time), 0, 0}, {}});
    return bone;
}

SkeletalAnimation Read(const AnimationSource& source)
{
    return {WriteAnimation(source), "male.ksa"};
}

float PlaceOfBone(const SkeletalAnimation& animation, size_t bone, float t,
                  Mode mode = Mode::FROM_START_TO_END)
{
    std::array<Matrix4, 4> matrices;
    animation.Sample(mode, Matrix4(), t, matrices);
    return matrices[bone].Translation().x;
}
} // namespace

TEST(SkeletalAnimation, ShowsTheLastKeyOfEachTime)
{
    std::vector<int32_t> many(400);
    for (size_t i = 0; i < many.size(); ++i)
        many[i] = static_cast<int32_t>(i);

    struct Case
    {
        const char* what;
        int32_t start, end;
        std::vector<int32_t> keys;
        Mode mode;
        float t, place;
    };
    const Case cases[] = {
        {"the start", 0, 80, {0, 40, 80}, Mode::FROM_START_TO_END, 0, 0},
        {"between two keys", 0, 80, {0, 40, 80}, Mode::FROM_START_TO_END, 0.9f, 40},
        {"the end is one before the last time", 0, 80, {0, 40, 80}, Mode::FROM_START_TO_END, 1, 40},
        {"beyond the end", 0, 80, {0, 40, 79}, Mode::FROM_START_TO_END, 7, 40},
        {"the end begins anew", 0, 80, {0, 40, 80}, Mode::LENGTHS, 1, 0},
        {"repeated, backwards", 0, 80, {0, 40, 80}, Mode::LENGTHS, -0.25f, 40},
        {"frames", 0, 80, {0, 40, 80}, Mode::FRAME_COUNTS, 1, 40},
        {"a later start", 1000, 1081, {1000, 1040, 1080}, Mode::FROM_START_TO_END, 1, 1080},
        {"a first key after the start", 0, 81, {40, 80}, Mode::FROM_START_TO_END, 0, 40},
        {"one moment", 5, 5, {5}, Mode::LENGTHS, 0.5f, 5},
        {"the same time twice", 0, 81, {0, 40, 40, 80}, Mode::FROM_START_TO_END, 1, 80},
        {"no keys", 0, 80, {}, Mode::FROM_START_TO_END, 1, 0},
        {"one fine step in two hours", 0, 7'200'000, {0, 1, 6'000'000}, Mode::FROM_START_TO_END, 0.5f, 1},
        {"more keys than a byte counts", 0, 400, many, Mode::FROM_START_TO_END, 1, 399},
    };
    for (const Case& c : cases)
    {
        const SkeletalAnimation animation =
            Read({.start = c.start, .end = c.end, .frameCount = 50, .bones = {BoneWithKeys(c.keys)}});
        EXPECT_EQ(PlaceOfBone(animation, 0, c.t, c.mode), c.place) << c.what;
    }
}

TEST(SkeletalAnimation, CarriesTheSkinFromItsBindPose)
{
    // A lower arm that precedes its upper arm in the file; the upper arm is turned by 90 degrees.
    AnimationSource source{.end = 1, .bones = {BoneWithKeys({0}, 1), BoneWithKeys({0})}};
    Quaternion& turn = source.bones[1].keys[0].rotation;
    QuaternionFromAxisAngle({0, 0, 1}, turn, 1.5707964f);
    source.bones[0].keys[0].position = {2, 0, 0};
    source.bones[0].bind.SetTranslation({0, -5, 0});
    Matrix4 shoulder;
    shoulder.SetTranslation({0, 0, 7});

    std::array<Matrix4, 2> matrices;
    Read(source).Sample(Mode::FROM_START_TO_END, shoulder, 0, matrices);

    Matrix4 upperArm;
    MatrixFromQuaternion(upperArm, turn);
    const Vector3 elbow = TransformDirection({2, 0, 0}, upperArm) + Vector3{0, 0, 7};
    EXPECT_LT(Length(TransformPoint({0, 5, 0}, matrices[0]) - elbow), 1e-5f);

    std::array<Matrix4, 2> untouched;
    Read(source).Sample(Mode::FROM_START_TO_END, shoulder, 0, std::span(untouched).first(1));
    EXPECT_EQ(untouched[1].Translation(), Vector3());
}

TEST(SkeletalAnimation, RefusesInvalidTimesAndBones)
{
    EXPECT_FATAL(Read({.start = 2, .end = 1, .bones = {BoneWithKeys({})}}),
                 "expected an end after the start");
    std::vector<int32_t> everyMoment(70'000);
    std::iota(everyMoment.begin(), everyMoment.end(), 0);
    EXPECT_FATAL(Read({.end = 70'000, .bones = {BoneWithKeys(everyMoment)}}), "expected at most 65536 poses");
    EXPECT_FATAL(Read({.bones = {BoneWithKeys({}, 1), BoneWithKeys({}, 0)}}),
                 "2 bones are their own ancestors");
    EXPECT_FATAL(Read({.bones = {BoneWithKeys({}, 1)}}), "male.ksa");
}
