#include "replay/car_key_frame.h"

#include "core/trigonometry.h"
#include "vehicle/car.h"
#include "vehicle/player.h"

#include <algorithm>
#include <cmath>

namespace
{
constexpr NumberFormat kPedal{0, 1, 7, {2, 3, 4, 5, 6, 7}};
constexpr NumberFormat kSteering{-1, 1, 9, {2, 3, 4, 5, 6, 7}};
constexpr NumberFormat kRpm{0, 10000, 13, {5, 7, 8, 9, 10, 11}};
constexpr NumberFormat kSpring{0, 1, 8, {2, 3, 4, 5, 6, 7}};
constexpr NumberFormat kWheelSpin{-128, 350, 10, {2, 3, 4, 5, 6, 7}};
constexpr NumberFormat kDriveSpin{-450, 450, 17, {6, 8, 9, 10, 11, 13}};
constexpr NumberFormat kSpringRate{-10, 10, 8, {2, 3, 4, 5, 6, 7}};

constexpr ChannelFormat kFormats[] = {
    Numbers(kPedal, 3),
    Numbers(kSteering),
    Numbers(kRpm),
    Rotation({2, 6, 9, 12, 16, 20}, {-1, 1, 24, {2, 6, 9, 12, 16, 20}}),
    Vector({-600, 600, 21, {9, 11, 12, 13, 14, 15}}, {-75, 250, 19, {3, 5, 7, 9, 11, 13}},
           {-600, 600, 21, {8, 11, 12, 13, 14, 15}}),
    Vector({-200, 200, 16, {5, 7, 8, 9, 10, 11}}, {-200, 200, 16, {3, 5, 6, 7, 8, 10}},
           {-200, 200, 16, {6, 7, 8, 9, 10, 11}}),
    Vector({-20, 20, 12, {3, 4, 5, 6, 7, 9}}, {-20, 20, 12, {3, 4, 5, 6, 7, 8}},
           {-20, 20, 12, {3, 4, 5, 6, 7, 9}}),
    Numbers(kSpring, 4),
    Numbers(kWheelSpin, 4),
    Numbers(kDriveSpin),
    Numbers(kSpringRate, 4),
    Numbers(kPedal),
};
} // namespace

std::span<const ChannelFormat> CarKeyFrame::Formats()
{
    return kFormats;
}

void CarKeyFrame::Capture(const Car& car)
{
    marks = {};
    marks[VALID] = car.inWorld;
    if (!car.inWorld)
        return;
    const Drivetrain& drivetrain = car.drivetrain;
    marks[GEAR] = static_cast<uint8_t>(drivetrain.gearbox.currentGear - GEAR_REVERSE);
    marks[WRECKED] = car.player.out == Player::WRECKED;
    marks[GHOST] = car.player.trackReset.IsGhost();

    const RigidBody& body = car.body;
    motion.throttle = car.throttle;
    motion.brake = car.brake;
    motion.handbrake = car.handbrake;
    motion.steering = car.steering;
    motion.rpm = drivetrain.engine.rpm;
    motion.rotation = body.orientation;
    motion.position = body.Position();
    motion.velocity = body.linearVelocity;
    motion.angularVelocity = body.angularVelocity;
    motion.driveSpin = drivetrain.finalDrive.spinRate;
    motion.nitro = drivetrain.engine.nitroReserve > 0.01f ? car.nitro : 0.0f;
    for (const Wheel& wheel : car.wheels)
    {
        constexpr float kSlowest = -9.9f; // anything below is kWheelIsOff
        const AxleBlock& axle = car.suspension.Axle(wheel);
        const SuspensionState& spring = car.suspension.State(wheel.index);
        motion.springs[wheel.index] = (axle.restLength - spring.length) / (axle.restLength - axle.minLength);
        motion.springRates[wheel.index] =
            wheel.detached ? kWheelIsOff : std::max(spring.compressionRate, kSlowest);
        motion.wheelSpins[wheel.index] = wheel.spinRate;
    }
}

void CarKeyFrame::CaptureThrow(const Car& car)
{
    const CarDamage::Ejection& thrown = car.damage.ejection;
    marks[THROWN] = 1;
    motion.brake = static_cast<float>(thrown.seed) / CarDamage::kLastSeed;
    QuaternionFromMatrix(thrown.startPose, motion.rotation);
    motion.position = thrown.startPose.Translation();
    motion.velocity = thrown.velocity + thrown.strength * thrown.forward;
    motion.angularVelocity = thrown.forward;
}

namespace
{
// A curve from the origin to `to`. The velocities at both ends are scaled to the whole interval.
Vector3 Hermite(const Vector3& fromSpeed, const Vector3& to, const Vector3& toSpeed, float t)
{
    const float left = 1.0f - t;
    return t * (left * left * fromSpeed + t * ((3.0f - 2.0f * t) * to - left * toSpeed));
}

// A rotation as axis times angle, the shorter way round.
Vector3 TurnOf(Quaternion q)
{
    if (q.w < 0.0f)
        q = {-q.x, -q.y, -q.z, -q.w};
    const Vector3 axis{q.x, q.y, q.z};
    const float sine = Length(axis);
    return sine > 1e-6f ? axis * (2.0f * ArcTan(sine, q.w) / sine) : 2.0f * axis;
}

Quaternion QuaternionOf(const Vector3& turn)
{
    const float angle = Length(turn);
    const float scale = angle > 1e-6f ? std::sin(0.5f * angle) / angle : 0.5f;
    return {turn.x * scale, turn.y * scale, turn.z * scale, std::cos(0.5f * angle)};
}
} // namespace

CarKeyFrame InterpolateCar(const CarKeyFrame& from, const CarKeyFrame& to, float share)
{
    CarKeyFrame between = from;
    between.time =
        from.time + static_cast<int32_t>(std::lrint(static_cast<float>(to.time - from.time) * share));
    CarKeyFrame::Floats numbers = from.Numbers();
    const CarKeyFrame::Floats ends = to.Numbers();
    for (size_t i = 0; i < numbers.size(); ++i)
        numbers[i] = Lerp(numbers[i], ends[i], share);
    between.SetNumbers(numbers);

    const CarKeyFrame::Motion &a = from.motion, &b = to.motion;
    const float seconds = 0.001f * static_cast<float>(to.time - from.time);
    between.motion.position =
        a.position + Hermite(a.velocity * seconds, b.position - a.position, b.velocity * seconds, share);
    const Vector3 turn = TurnOf(b.rotation * Conjugate(a.rotation));
    between.motion.rotation =
        QuaternionOf(Hermite(a.angularVelocity * seconds, turn, b.angularVelocity * seconds, share)) *
        a.rotation;
    return between;
}
