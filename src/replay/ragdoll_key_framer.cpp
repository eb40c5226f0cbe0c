#include "replay/ragdoll_key_framer.h"

#include "replay/place_body.h"
#include "vehicle/ragdoll.h"

namespace
{
constexpr int32_t kKeyMs = 150;
constexpr float kJolt = 4.0f; // m/s within a step

constexpr ChannelFormat kFormats[] = {
    Rotation({2, 3, 4, 5, 6, 8}, {-1, 1, 16, {6, 8, 9, 10, 11, 12}}, RAGDOLL_SEGMENTS),
    Vector({-1000, 1000, 21, {3, 4, 6, 9, 12, 14}}, {-75, 250, 19, {3, 5, 7, 9, 10, 12}},
           {-1000, 1000, 21, {5, 6, 9, 11, 13, 14}}),
    Vector({-2, 2, 12, {2, 3, 5, 7, 8, 10}}, {-2, 2, 12, {2, 3, 5, 7, 8, 9}},
           {-2, 2, 12, {4, 5, 6, 7, 9, 10}}, RAGDOLL_SEGMENTS - 1),
    Vector({-200, 200, 19, {2, 3, 5, 8, 9, 11}}, {-200, 200, 19, {2, 4, 6, 8, 10, 11}},
           {-200, 200, 19, {3, 4, 5, 7, 9, 11}}),
    Vector({-200, 200, 16, {2, 3, 4, 5, 6, 7}}, {-200, 200, 16, {2, 3, 4, 5, 6, 7}},
           {-200, 200, 16, {2, 3, 4, 5, 6, 7}}, RAGDOLL_SEGMENTS - 1),
    Vector({-20, 20, 12, {3, 5, 6, 7, 10, 11}}, {-20, 20, 12, {2, 4, 6, 7, 10, 11}},
           {-20, 20, 12, {3, 4, 6, 7, 8, 10}}, RAGDOLL_SEGMENTS),
};
} // namespace

std::span<const ChannelFormat> RagdollKeyFrame::Formats()
{
    return kFormats;
}

void RagdollKeyFrame::Capture(Ragdoll& driver)
{
    const RigidBody& root = driver.Body(SEGMENT_HEAD);
    for (int i = 0; i < RAGDOLL_SEGMENTS; ++i)
    {
        const RigidBody& body = driver.Body(static_cast<RagdollSegment>(i));
        motion.rotations[i] = body.orientation;
        motion.positions[i] = i == 0 ? body.Position() : body.Position() - root.Position();
        motion.velocities[i] = i == 0 ? body.linearVelocity : body.linearVelocity - root.linearVelocity;
        motion.angularVelocities[i] = body.angularVelocity;
    }
}

void RagdollKeyFrame::Apply(Ragdoll& driver) const
{
    for (int i = 0; i < RAGDOLL_SEGMENTS; ++i)
    {
        RigidBody& body = driver.Body(static_cast<RagdollSegment>(i));
        const bool isRoot = i == 0;
        PlaceBody(body, isRoot ? motion.positions[0] : motion.positions[0] + motion.positions[i],
                  motion.rotations[i]);
        body.linearVelocity = isRoot ? motion.velocities[0] : motion.velocities[0] + motion.velocities[i];
        body.angularVelocity = motion.angularVelocities[i];
    }
}

void RagdollKeyFramer::BeginRecording()
{
    tape.Clear();
}

void RagdollKeyFramer::Record(Ragdoll& driver, int32_t time, bool isThrownNow)
{
    if (!driver.isOut)
        return;
    const Vector3 velocity = driver.Body(SEGMENT_HEAD).linearVelocity;
    const bool isJolted = LengthSq(velocity - lastVelocity_) > kJolt * kJolt;
    lastVelocity_ = velocity;
    if (tape.count > 0 && !isJolted && !isThrownNow && time - tape.endTime < kKeyMs)
        return;
    RagdollKeyFrame key;
    key.time = time;
    key.Capture(driver);
    tape.Append(key);
}

void RagdollKeyFramer::BeginPlaying()
{
    reader_.Rewind(tape);
    isAtEnd_ = !reader_.Next(next_);
}

void RagdollKeyFramer::Play(Ragdoll& driver, int32_t time)
{
    while (!isAtEnd_ && next_.time <= time)
    {
        if (driver.isOut && next_.time == time)
            next_.Apply(driver);
        isAtEnd_ = !reader_.Next(next_);
    }
}
