#include "replay/replayed_car.h"

#include "app/event_manager.h"
#include "app/race_status.h"
#include "app/settings.h"
#include "core/units.h"
#include "physics/physics_world.h"
#include "replay/place_body.h"
#include "vehicle/car.h"
#include "vehicle/player.h"

#include <cmath>

namespace
{
// Loose doors move along, or the car's next step would tear them off.
void MoveCar(Car& car, const Vector3& position, const Quaternion& rotation)
{
    const Matrix4 before = car.body.pose;
    PlaceBody(car.body, position, rotation);
    car.world->UpdateBodyBounds(car.body);
    for (DoorPart* door : {car.parts.leftDoor, car.parts.rightDoor})
    {
        if (!door || door->state != PART_LOOSE)
            continue;
        Matrix4 pose;
        MatrixMultiplyRigidInverse(before, pose, door->body.pose);
        MatrixMultiplyAffine(pose, pose, car.body.pose);
        door->body.SetPose(pose);
        car.world->UpdateBodyBounds(door->body);
    }
}
} // namespace

void SetControls(Car& car, const CarKeyFrame::Motion& motion)
{
    car.throttle = motion.throttle;
    car.SetBrake(motion.brake);
    car.handbrake = motion.handbrake;
    car.steering = motion.steering;
    car.nitro = motion.nitro;
    car.drivetrain.engine.nitroReserve = 1.0f; // whatever was burnt was available
    car.drivetrain.engine.SetSpinRate(motion.rpm * kRpm);
}

void SetMotion(Car& car, const CarKeyFrame::Motion& motion)
{
    MoveCar(car, motion.position, motion.rotation);
    car.body.linearVelocity = motion.velocity;
    car.body.angularVelocity = motion.angularVelocity;
    SetControls(car, motion);
    Drivetrain& drivetrain = car.drivetrain;
    drivetrain.finalDrive.spinRate = motion.driveSpin;
    drivetrain.gearbox.spinRate = motion.driveSpin * drivetrain.finalDrive.ratio;
    for (Wheel& wheel : car.wheels)
        wheel.spinRate = motion.wheelSpins[wheel.index];
}

void SetSprings(Car& car, const CarKeyFrame::Motion& motion)
{
    for (Wheel& wheel : car.wheels)
    {
        const float share = motion.springs[wheel.index], rate = motion.springRates[wheel.index];
        if (rate <= CarKeyFrame::kWheelIsOff)
        {
            wheel.Detach();
            continue;
        }
        wheel.Attach();
        const AxleBlock& axle = car.suspension.Axle(wheel);
        SuspensionState& spring = car.suspension.State(wheel.index);
        const float length = axle.restLength - share * (axle.restLength - axle.minLength);
        // A spring below its rest length was recorded as at rest.
        if (share > 0.0f || spring.length < length)
            spring.length = length;
        spring.compressionRate = rate;
        wheel.local[3][1] = wheel.mountPoint.y - spring.length;
    }
    car.ProbeWheelGround();
}

void BendTowards(Car& car, const CarKeyFrame::Motion& way, float share)
{
    const Quaternion& from = car.body.orientation;
    Quaternion to = way.rotation, rotation;
    if (from.x * to.x + from.y * to.y + from.z * to.z + from.w * to.w < 0.0f)
        to = {-to.x, -to.y, -to.z, -to.w}; // take the shorter arc
    QuaternionSlerp(rotation, from, to, share);
    MoveCar(car, Lerp(car.body.Position(), way.position, share), rotation);
}

void PutBack(Car& car, const CarKeyFrame::Motion& motion, int gear)
{
    ++car.resets;
    car.driver.SetPhysicsEnabled(false);
    car.player.isDriverOut = false;
    car.player.driverOutMs = 0;
    car.emitters.EndMarks();
    car.visuals.Reset();
    car.drivetrain.gearbox.EngageAtOnce(gear);
    SetMotion(car, motion);
    car.parts.ResetPose();
}

void SetWrecked(Car& car, bool isWrecked)
{
    car.player.out = isWrecked ? Player::WRECKED : Player::IN_RACE;
    car.player.outMs = 0;
    if (isWrecked)
        car.damage.Explode();
    else
        car.damage.Repair();
}

void SetGhost(Car& car, bool isGhost)
{
    TrackReset& trackReset = car.player.trackReset;
    if (isGhost && !trackReset.IsGhost())
        trackReset.BeginGhost(car.player, GetSettings().rules.ghostTimeMs);
    else if (!isGhost && trackReset.IsGhost())
        trackReset.EndGhost(car.player);
}

// Repeats the recorded throw, including its random numbers.
void ThrowDriver(Car& car, const CarKeyFrame& key)
{
    CarDamage::Ejection& thrown = car.damage.ejection;
    thrown.seed = static_cast<uint32_t>(std::lrint(key.motion.brake * CarDamage::kLastSeed));
    MatrixFromQuaternion(thrown.startPose, key.motion.rotation);
    thrown.startPose.SetTranslation(key.motion.position);
    thrown.velocity = key.motion.velocity;
    thrown.forward = key.motion.angularVelocity;
    thrown.strength = 0.0f;

    const int player = car.player.index;
    if (GetRaceStatus().rules == GR_STUNT)
        Send(EVENT_PLAYER_LAUNCH, player); // ends the slow motion; the HUD and a lesson's score follow it
    else
        car.player.flight.OnEvent(car.player, {.id = EVENT_PLAYER_THROWN_OUT, .arg = player});
    car.player.isDriverOut = car.driver.isOut;
    car.player.driverOutMs = 0;
}
