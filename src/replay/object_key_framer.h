#pragma once

#include "core/bit_stream.h"
#include "core/maths.h"
#include "replay/key_channels.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

class PhysicsWorld;
class RigidBody;

// A loose thing at one moment.
struct ObjectKey
{
    struct Motion
    {
        Quaternion rotation;
        Vector3 position, velocity, angularVelocity;
    };
    static std::span<const ChannelFormat> Formats();
    void Write(KeyChannels& channels, BitStream& stream) const;
    void Read(KeyChannels& channels, BitStream& stream);

    bool isMoving = true;
    bool isHeld = false; // nobody has touched it yet
    Motion motion;       // of one that moves
};

// Records the loose things of a stunt, all in one stream, and moves them as they were.
class ObjectKeyFramer
{
public:
    static constexpr size_t kMostObjects = 100;
    static constexpr size_t kBytes = 1'000'000; // some minutes of a hundred things

    // What is to be recorded, before the event starts; those beyond the limit are not. The bodies
    // lie in the world and live as long as they are named here.
    void SetObjects(std::span<RigidBody* const> bodies);
    size_t NumObjects() const { return objects_.size(); }

    void BeginRecording();
    void BeginPlaying();

    // In each step, before the bodies move.
    void Record(int32_t time);
    void Play(PhysicsWorld& world, int32_t time);

    // For files: a key after the last one, of all things. False when there is no room left.
    bool Append(int32_t time, std::span<const ObjectKey> key);
    // All keys, one after another; `take(time, key)` gets them.
    template <typename Take> void ForEachKey(Take take) const
    {
        Reader reader(*this);
        std::vector<ObjectKey> key(objects_.size());
        for (int32_t time = 0; reader.Next(time, key);)
            take(time, std::span<const ObjectKey>(key));
    }

    uint32_t count = 0;
    int32_t endTime = 0; // of the last key

private:
    struct Object
    {
        RigidBody* body = nullptr;
        bool wasMoving = true, wasHeld = true; // since the last key: at any time, all the time
        ObjectKey from{}, to{};                // around the present of a replay
    };

    class Reader
    {
    public:
        Reader() = default;
        explicit Reader(const ObjectKeyFramer& framer);
        bool Next(int32_t& time, std::span<ObjectKey> key);

    private:
        BitStream stream_;
        std::vector<KeyChannels> channels_;
    };

    void Advance();

    std::vector<Object> objects_;
    std::vector<ObjectKey> key_; // of all of them, while it is written or read
    std::vector<uint8_t> bytes_;
    BitStream stream_;
    std::vector<KeyChannels> channels_;
    Reader reader_;
    int32_t fromTime_ = 0, toTime_ = 0;
};
