#include "replay/object_key_framer.h"

#include "physics/physics_world.h"
#include "replay/place_body.h"

#include <algorithm>
#include <array>
#include <bit>

namespace
{
constexpr int32_t kKeyMs = 200;
constexpr size_t kMostBytes = 4096; // per key

constexpr NumberFormat kSpin{-20, 20, 12, {2, 3, 4, 5, 7, 9}};
constexpr ChannelFormat kFormats[] = {
    Rotation({2, 3, 4, 5, 6, 8}, {-1, 1, 16, {6, 8, 9, 10, 11, 12}}),
    Vector({-1000, 1000, 21, {3, 4, 5, 8, 9, 10}}, {-25, 250, 19, {2, 3, 5, 9, 12, 13}},
           {-1000, 1000, 21, {3, 4, 5, 8, 9, 10}}),
    Vector({-100, 100, 11, {2, 3, 4, 5, 9, 10}}, {-100, 100, 11, {2, 3, 5, 5, 6, 7}},
           {-100, 100, 11, {2, 3, 4, 5, 9, 10}}),
    Vector(kSpin, kSpin, kSpin),
};

using Floats = std::array<float, sizeof(ObjectKey::Motion) / sizeof(float)>;

ObjectKey::Motion Between(const ObjectKey::Motion& from, const ObjectKey::Motion& to, float share)
{
    ObjectKey::Motion between{{},
                              Lerp(from.position, to.position, share),
                              Lerp(from.velocity, to.velocity, share),
                              Lerp(from.angularVelocity, to.angularVelocity, share)};
    QuaternionSlerp(between.rotation, from.rotation, to.rotation, share);
    return between;
}

void Place(PhysicsWorld& world, RigidBody& body, const ObjectKey::Motion& motion)
{
    PlaceBody(body, motion.position, motion.rotation);
    body.linearVelocity = motion.velocity;
    body.angularVelocity = motion.angularVelocity;
    world.UpdateBodyBounds(body);
}
} // namespace

std::span<const ChannelFormat> ObjectKey::Formats()
{
    return kFormats;
}

void ObjectKey::Write(KeyChannels& channels, BitStream& stream) const
{
    channels.Write(stream, std::bit_cast<Floats>(motion));
}

void ObjectKey::Read(KeyChannels& channels, BitStream& stream)
{
    Floats floats;
    channels.Read(stream, floats);
    motion = std::bit_cast<Motion>(floats);
}

void ObjectKeyFramer::SetObjects(std::span<RigidBody* const> bodies)
{
    const size_t size = std::min(bodies.size(), kMostObjects);
    objects_.clear();
    for (RigidBody* body : bodies.first(size))
        objects_.push_back({.body = body});
    key_.assign(size, {});
    channels_.assign(size, KeyChannels(ObjectKey::Formats()));
    bytes_.resize(size > 0 ? kBytes : 0);
    BeginRecording();
    reader_ = Reader(*this);
}

void ObjectKeyFramer::BeginRecording()
{
    stream_ = BitStream(bytes_);
    for (KeyChannels& channels : channels_)
        channels.Reset();
    for (Object& object : objects_)
        object.wasMoving = object.wasHeld = true;
    count = 0;
    endTime = 0;
}

void ObjectKeyFramer::Record(int32_t time)
{
    for (Object& object : objects_)
    {
        object.wasMoving |= object.body->Has(BodyFlags::Simulated);
        object.wasHeld &= object.body->Has(BodyFlags::Untouched);
    }
    if (objects_.empty() || (count > 0 && time - endTime < kKeyMs))
        return;
    for (size_t i = 0; i < objects_.size(); ++i)
    {
        Object& object = objects_[i];
        const RigidBody& body = *object.body;
        key_[i] = {.isMoving = object.wasMoving || object.wasHeld,
                   .isHeld = object.wasHeld,
                   .motion = {body.orientation, body.Position(), body.linearVelocity, body.angularVelocity}};
        object.wasMoving = body.Has(BodyFlags::Simulated);
        object.wasHeld = body.Has(BodyFlags::Untouched);
    }
    Append(time, key_);
}

bool ObjectKeyFramer::Append(int32_t time, std::span<const ObjectKey> key)
{
    if (stream_.writePosition / 8 + kMostBytes > bytes_.size())
        return false;
    stream_.WriteUnsigned(static_cast<uint32_t>(time), 32);
    for (size_t i = 0; i < key.size(); ++i)
    {
        stream_.WriteUnsigned(key[i].isMoving, 1);
        stream_.WriteUnsigned(key[i].isHeld, 1);
        if (key[i].isMoving)
            key[i].Write(channels_[i], stream_);
    }
    ++count;
    endTime = time;
    return true;
}

ObjectKeyFramer::Reader::Reader(const ObjectKeyFramer& framer)
    : stream_(framer.stream_), channels_(framer.objects_.size(), KeyChannels(ObjectKey::Formats()))
{
    stream_.readPosition = 0;
}

bool ObjectKeyFramer::Reader::Next(int32_t& time, std::span<ObjectKey> key)
{
    if (stream_.readPosition >= stream_.writePosition)
        return false;
    time = static_cast<int32_t>(stream_.ReadUnsigned(32));
    for (size_t i = 0; i < key.size(); ++i)
    {
        key[i].isMoving = stream_.ReadUnsigned(1);
        key[i].isHeld = stream_.ReadUnsigned(1);
        if (key[i].isMoving)
            key[i].Read(channels_[i], stream_);
    }
    return true;
}

void ObjectKeyFramer::BeginPlaying()
{
    reader_ = Reader(*this);
    fromTime_ = toTime_ = 0;
    Advance();
}

void ObjectKeyFramer::Advance()
{
    fromTime_ = toTime_;
    if (!reader_.Next(toTime_, key_))
        return;
    for (size_t i = 0; i < objects_.size(); ++i)
    {
        Object& object = objects_[i];
        const Vector3 way = object.to.motion.position - object.from.motion.position;
        object.isCarried = object.to.isHeld && LengthSq(way) > 1e-4f;
        object.from = object.to;
        object.to = key_[i];
    }
}

// Between keys, objects that moved freely are simulated; all others are interpolated, and so are those that
// the rules let go on the way: where that happened is not recorded.
void ObjectKeyFramer::Play(PhysicsWorld& world, int32_t time)
{
    if (count == 0 || time > endTime)
        return;
    while (toTime_ < time)
        Advance();
    for (const Object& object : objects_)
    {
        RigidBody& body = *object.body;
        const bool isFree = object.to.isMoving && !object.to.isHeld;
        if (time == toTime_)
        {
            if (isFree)
                world.EnableBody(body);
            else
                world.DisableBody(body);
            Place(world, body, object.to.motion);
        }
        else if (!isFree || object.isCarried)
        {
            const float share =
                static_cast<float>(time - fromTime_) / static_cast<float>(toTime_ - fromTime_);
            world.DisableBody(body);
            Place(world, body, Between(object.from.motion, object.to.motion, share));
        }
    }
}
