#include "replay/old_keys.h"

#include "replay/car_key_frame.h"
#include "replay/ragdoll_key_framer.h"

#include <algorithm>
#include <cmath>

namespace
{
constexpr size_t kCarSize = 51, kRagdollSize = 207;

// Numbers of any width, most significant bit first.
class PackedNumbers
{
public:
    explicit PackedNumbers(ByteView bytes) : bytes_(bytes) {}

    uint32_t Bits(int count)
    {
        uint32_t value = 0;
        for (; count > 0; --count, ++position_)
            value = value << 1 | (static_cast<uint32_t>(bytes_[position_ / 8]) >> (7 - position_ % 8) & 1);
        return value;
    }
    float Number(int bits, float min, float max)
    {
        return min + static_cast<float>(Bits(bits)) / static_cast<float>((1u << bits) - 1) * (max - min);
    }
    // A vector, with fewer bits for its y.
    Vector3 Vector(int wide, int narrow, float most)
    {
        const float x = Number(wide, -most, most), y = Number(narrow, -most, most);
        return {x, y, Number(wide, -most, most)};
    }
    Quaternion Rotation()
    {
        const Vector3 axis = Direction();
        const float w = Number(16, -1, 1), sine = std::sqrt(std::max(1.0f - w * w, 0.0f));
        return {axis.x * sine, axis.y * sine, axis.z * sine, w};
    }

private:
    // Three signs and a position on a face of an octahedron. The narrower coordinate covers only half of the
    // face; the other half is its mirror image.
    Vector3 Direction()
    {
        constexpr int kFace = 2046;
        const uint32_t signs = Bits(3);
        int x = static_cast<int>(Bits(11)), y = static_cast<int>(Bits(10));
        if (x + y > kFace)
        {
            x = kFace + 1 - x;
            y = kFace + 1 - y;
        }
        const Vector3 axis =
            Normalized({static_cast<float>(x), static_cast<float>(y), static_cast<float>(kFace - x - y)});
        return {signs & 4 ? -axis.x : axis.x, signs & 2 ? -axis.y : axis.y, signs & 1 ? -axis.z : axis.z};
    }

    ByteView bytes_;
    size_t position_ = 0;
};
} // namespace

void ReadOldKey(ByteReader& file, CarKeyFrame& key)
{
    constexpr size_t kPlain = 10; // plain bytes at the start; the rest is packed
    CarKeyFrame::Motion& motion = key.motion;
    const size_t end = file.Position() + kCarSize;
    key.time = file.Read<int32_t>("a car's key");
    for (float* pedal : {&motion.throttle, &motion.brake, &motion.handbrake})
        *pedal = static_cast<float>(file.Read<uint8_t>("a pedal")) / 255.0f;
    motion.steering = static_cast<float>(file.Read<int8_t>("the steering")) / 127.0f;
    motion.rpm = file.Read<uint16_t>("the engine's speed");

    PackedNumbers packed(file.Take(kCarSize - kPlain, "a car's motion"));
    motion.rotation = packed.Rotation();
    motion.position.x = packed.Number(24, -1000, 1000);
    motion.position.y = packed.Number(16, -25, 250);
    motion.position.z = packed.Number(24, -1000, 1000);
    motion.velocity = packed.Vector(14, 12, 100);
    motion.angularVelocity = packed.Vector(14, 12, 20);
    for (float& spring : motion.springs)
        spring = packed.Number(8, 0, 1);
    // Only the front wheels' spin was stored.
    for (int wheel = 0; wheel < 2; ++wheel)
        motion.wheelSpins[wheel] = packed.Number(8, -256, 256);
    motion.wheelSpins[2] = motion.wheelSpins[1];
    motion.wheelSpins[3] = motion.wheelSpins[0];
    motion.driveSpin = packed.Number(16, -450, 450);
    for (float& rate : motion.springRates)
        rate = packed.Number(8, -10, 10);
    motion.nitro = packed.Number(8, 0, 1);
    for (int mark = CarKeyFrame::MARKS - 1; mark >= 0; --mark)
        key.marks[mark] = static_cast<uint8_t>(packed.Bits(CarKeyFrame::kMarkBits[mark]));
    file.Seek(end, "the next key");
}

void ReadOldKey(ByteReader& file, RagdollKeyFrame& key)
{
    RagdollKeyFrame::Motion& motion = key.motion;
    key.time = file.Read<int32_t>("a driver's key");
    PackedNumbers packed(file.Take(kRagdollSize - sizeof key.time, "a driver's motion"));
    for (Quaternion& rotation : motion.rotations)
        rotation = packed.Rotation();
    motion.positions[0].x = packed.Number(19, -500, 500);
    motion.positions[0].y = packed.Number(18, -50, 250);
    motion.positions[0].z = packed.Number(19, -500, 500);
    for (int i = 1; i < RAGDOLL_SEGMENTS; ++i)
        motion.positions[i] = packed.Vector(11, 10, 2);
    motion.velocities[0] = packed.Vector(16, 16, 100);
    for (int i = 1; i < RAGDOLL_SEGMENTS; ++i)
        motion.velocities[i] = packed.Vector(11, 10, 10);
    for (Vector3& spin : motion.angularVelocities)
        spin = packed.Vector(14, 12, 20);
}
