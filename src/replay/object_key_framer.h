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

// A loose object at one moment.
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
    bool isHeld = false; // not touched yet
    Motion motion;       // if it is moving
};

// Records a stunt's loose objects in a single stream, and replays them.
class ObjectKeyFramer
{
public:
    static constexpr size_t kMostObjects = 100;
    static constexpr size_t kBytes = 1'000'000; // some minutes of a hundred objects

    // The bodies to record, set before the event starts; any beyond the limit are ignored. They must stay in
    // the world until other ones are set.
    void SetObjects(std::span<RigidBody* const> bodies);
    size_t NumObjects() const { return objects_.size(); }

    void BeginRecording();
    void BeginPlaying();

    // Every step, before the bodies move.
    void Record(int32_t time);
    void Play(PhysicsWorld& world, int32_t time);

    // For files: adds a key with all objects. False when there is no room left.
    bool Append(int32_t time, std::span<const ObjectKey> key);
    // Calls `take(time, key)` for every key in order.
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
        bool wasMoving = true, wasHeld = true; // since the last key: at any time; the whole time
        ObjectKey from{}, to{};                // before and after the current time of a replay
        bool isCarried = false;                // `from` comes from the rules, not from the physics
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
    std::vector<ObjectKey> key_; // of all objects; scratch memory
    std::vector<uint8_t> bytes_;
    BitStream stream_;
    std::vector<KeyChannels> channels_;
    Reader reader_;
    int32_t fromTime_ = 0, toTime_ = 0;
};
