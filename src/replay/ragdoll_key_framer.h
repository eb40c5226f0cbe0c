#pragma once

#include "core/maths.h"
#include "replay/key_tape.h"
#include "vehicle/ragdoll_definition.h"

#include <array>
#include <bit>
#include <cstdint>
#include <span>

class Ragdoll;

// A thrown driver at one moment.
struct RagdollKeyFrame
{
    struct Motion
    {
        std::array<Quaternion, RAGDOLL_SEGMENTS> rotations;
        // Absolute for the first body, relative to it for the others.
        std::array<Vector3, RAGDOLL_SEGMENTS> positions, velocities;
        std::array<Vector3, RAGDOLL_SEGMENTS> angularVelocities;
    };

    static constexpr std::array<uint8_t, 0> kMarkBits{};
    static constexpr size_t kMostBytes = 2048;

    static std::span<const ChannelFormat> Formats();
    using Floats = std::array<float, sizeof(Motion) / sizeof(float)>;
    Floats Numbers() const { return std::bit_cast<Floats>(motion); }
    void SetNumbers(const Floats& floats) { motion = std::bit_cast<Motion>(floats); }

    void Capture(Ragdoll& driver);
    void Apply(Ragdoll& driver) const;

    int32_t time = 0; // ms
    Motion motion;
    std::array<uint8_t, 0> marks{};
};

// Records a thrown driver. On replay, the driver falls by physics, and each key corrects the pose.
class RagdollKeyFramer
{
public:
    void BeginRecording();
    void BeginPlaying();

    void Record(Ragdoll& driver, int32_t time, bool isThrownNow);
    void Play(Ragdoll& driver, int32_t time);

    KeyTape<RagdollKeyFrame> tape;

private:
    Vector3 lastVelocity_;
    RagdollKeyFrame next_;
    KeyTape<RagdollKeyFrame>::Reader reader_;
    bool isAtEnd_ = true;
};
