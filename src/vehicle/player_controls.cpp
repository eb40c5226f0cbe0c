#include "vehicle/player_controls.h"

#include "core/controller.h"
#include "core/maths.h"
#include "vehicle/car.h"
#include "vehicle/player_settings.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace
{
constexpr float kLeastAxis = 1e-6f;
constexpr float kShiftDelay = 0.6f;   // s between shifting up and down
constexpr float kReverseSpeed = 1.5f; // m/s below which the brake engages reverse
constexpr int32_t kNitroFrom = -99;   // race clock

float Towards(bool pressed, float value, float in, float out)
{
    return std::clamp(value + (pressed ? in : -out), 0.0f, 1.0f);
}

float SpeedAhead(const Car& car)
{
    return Dot(car.body.linearVelocity, car.body.pose.Row(2));
}
} // namespace

void PlayerControls::Clear()
{
    ClearDriving();
    input_ = {};
}

void PlayerControls::ClearDriving()
{
    steering = throttle = brake = handbrake = nitro = 0.0f;
    looksBack = false;
    input_.throttle.isDown = input_.brake.isDown = false;
    input_.left = input_.right = input_.handbrake = input_.nitro = false;
    input_.steeringTarget = input_.steeringChange = 0.0f;
}

void PlayerControls::Sample(const Controller* controller, int32_t raceClock, int frameMs)
{
    if (locked || !controller)
    {
        Clear();
        return;
    }
    input_.frameMs = std::max(frameMs, 1);
    SampleSteering(*controller);
    SamplePedal(*controller, ANALOG_ACCELERATE, CONTROL_ACCELERATE, input_.throttle, throttle);
    SamplePedal(*controller, ANALOG_BRAKE, CONTROL_BRAKE, input_.brake, brake);
    input_.handbrake = controller->IsControlDown(CONTROL_HANDBRAKE);
    input_.nitro = nitroAllowed && raceClock >= kNitroFrom && controller->IsControlDown(CONTROL_NITRO);
    // Gear requests on the grid take effect at the start.
    const int shift =
        controller->IsControlPressed(CONTROL_SHIFT_UP) - controller->IsControlPressed(CONTROL_SHIFT_DOWN);
    if (!automaticGearbox && shift != 0)
        input_.gearRequest = shift;

    looksBack = controller->IsControlDown(CONTROL_REVERSE_CAMERA);
}

// A moving axis overrides the keys. GetAnalog also returns key input, but says so.
void PlayerControls::SampleSteering(const Controller& controller)
{
    input_.isWheel = controller.GetType() == CONTROLLER_TYPE_WHEEL;
    input_.left = controller.IsControlDown(CONTROL_STEER_LEFT);
    input_.right = controller.IsControlDown(CONTROL_STEER_RIGHT);
    float axis = 0.0f;
    const bool isAxis = controller.GetAnalog(ANALOG_STEERING, axis) && std::fabs(axis) > kLeastAxis;
    if (isAxis)
        input_.steersByKeys = false;
    else if (input_.left || input_.right)
        input_.steersByKeys = true;
    input_.steeringTarget = isAxis ? axis : 0.0f;
    input_.steeringChange = input_.steeringTarget - input_.steeringFiltered;
}

void PlayerControls::SamplePedal(const Controller& controller, int analog, int control, Pedal& pedal,
                                 float& value)
{
    float axis = 0.0f;
    pedal.isDown = controller.IsControlDown(control);
    if (controller.GetAnalog(analog, axis) && std::fabs(axis) > kLeastAxis)
    {
        pedal.isKey = false;
        value = axis;
        return;
    }
    pedal.isKey = pedal.isKey || pedal.isDown;
    if (!pedal.isKey)
        value = 0.0f;
}

void PlayerControls::Advance(float dt, float speed)
{
    if (input_.throttle.isKey)
        throttle = Towards(input_.throttle.isDown, throttle, 4.0f * dt, 10.0f * dt);
    if (input_.brake.isKey)
        brake = Towards(input_.brake.isDown, brake, 5.0f * dt, 5.0f * dt);
    handbrake = Towards(input_.handbrake, handbrake, 2.0f * dt, 5.0f * dt);
    nitro = Towards(input_.nitro, nitro, 5.0f * dt, 5.0f * dt);

    if (input_.steersByKeys)
        SteerByKeys(dt);
    else if (input_.isWheel)
        steering = input_.steeringTarget;
    else
        SteerByAxis(dt, speed);
    throttle = std::clamp(throttle, 0.0f, 1.0f);
    brake = std::clamp(brake, 0.0f, 1.0f);
    steering = std::clamp(steering, -1.0f, 1.0f);
}

void PlayerControls::SteerByKeys(float dt)
{
    const SteeringSettings& settings = GetPlayerSettings().steering;
    const int direction = input_.right - input_.left;
    if (direction == 0)
    {
        input_.largestSteering = 0.0f;
        steering *= FastPow(std::max(1.0f - settings.centeringSpeed, 0.0f), dt);
        return;
    }
    float& largest = input_.largestSteering;
    largest = std::max(largest, std::fabs(steering));
    steering += static_cast<float>(direction) * dt *
                ((1.0f - largest) * settings.minDigitalSpeed + largest * settings.maxDigitalSpeed);
}

// Spreads the stick's movement over the frame's steps. Small corrections turn the wheels slowly.
void PlayerControls::SteerByAxis(float dt, float speed)
{
    const SteeringSettings& settings = GetPlayerSettings().steering;
    input_.steeringFiltered += input_.steeringChange * dt * 1000.0f / static_cast<float>(input_.frameMs);
    const float u = input_.steeringFiltered;
    const float wanted = settings.sensitivity * u + (1.0f - settings.sensitivity) * u * u * u;
    const float change = wanted - steering;

    const float range = (settings.maxAtDelta - settings.minAtDelta) * dt;
    const float t = std::clamp((std::fabs(change) - settings.minAtDelta * dt) / range, 0.0f, 1.0f);
    const float wheelSpeed =
        settings.minAnalogSpeed + t * (settings.maxAnalogSpeed - settings.minAnalogSpeed);
    const float limit =
        dt * std::min(settings.RateAt(settings.speedRate, speed) * wheelSpeed, settings.maxAnalogSpeed);
    steering += std::clamp(change, -limit, limit);
}

void PlayerControls::Apply(Car& car, int32_t raceClock, float dt)
{
    const SteeringSettings& settings = GetPlayerSettings().steering;
    car.steering = steering * settings.RateAt(settings.limitRate, Length(car.body.linearVelocity));
    car.handbrake = handbrake;
    car.nitro = nitro;
    constexpr float kSoft = 0.3f;
    const float pressed = !(held & HOLD_BRAKE) ? brake : held & HOLD_SOFTLY ? kSoft : 1.0f;
    if (held & HOLD_NEUTRAL)
    {
        car.throttle = throttle;
        car.SetBrake(pressed);
        RevOnGrid(car);
    }
    else if (raceClock < startPenaltyMs) // wheelspin, or a bogged-down engine
    {
        car.throttle = pressed;
        car.SetBrake(throttle);
    }
    else if (automaticGearbox)
        ShiftAutomatically(car, pressed, dt);
    else
        ShiftByHand(car, pressed);
}

// The best start is a quarter above the rpm of peak torque. Too few revs cost twice as much as too many.
void PlayerControls::RevOnGrid(Car& car)
{
    Gearbox& gearbox = car.drivetrain.gearbox;
    if (gearbox.currentGear != GEAR_NEUTRAL)
        gearbox.RequestGear(GEAR_NEUTRAL);
    input_.upShiftDelay = input_.downShiftDelay = 0.0f;

    constexpr float kBestRevs = 1.25f, kMsPerRev = 0.15f, kMostRevs = 2000.0f;
    float difference =
        car.drivetrain.engine.GetRpm() - kBestRevs * car.drivetrain.engine.Params().peakTorqueRpm;
    if (difference < 0.0f)
        difference *= -2.0f;
    startPenaltyMs = static_cast<int>(std::lround(kMsPerRev * std::min(difference, kMostRevs)));
}

void PlayerControls::ShiftByHand(Car& car, float pressed)
{
    car.throttle = throttle;
    car.SetBrake(pressed);
    Gearbox& gearbox = car.drivetrain.gearbox;
    if (input_.gearRequest != 0) // relative to the gear being engaged
        gearbox.RequestGear(gearbox.requestedGear + input_.gearRequest);
    input_.gearRequest = 0;
}

// Braking at a standstill engages reverse. The pedals then swap until the brake is released.
void PlayerControls::ShiftAutomatically(Car& car, float pressed, float dt)
{
    Gearbox& gearbox = car.drivetrain.gearbox;
    float &up = input_.upShiftDelay, &down = input_.downShiftDelay;
    const bool starts = std::exchange(startPenaltyMs, 0) != 0;
    up = std::max(up - dt, 0.0f);
    down = std::max(down - dt, 0.0f);
    if (input_.reverses)
        input_.reverses = pressed > 0.1f;
    else if (!starts && pressed > 0.5f && SpeedAhead(car) < kReverseSpeed &&
             car.drivetrain.DrivenWheelSpeed() < kReverseSpeed)
    {
        input_.reverses = true;
        up = down = 0.0f;
        gearbox.RequestGear(GEAR_REVERSE);
    }

    car.throttle = input_.reverses ? pressed : throttle;
    car.SetBrake(input_.reverses ? throttle : pressed);
    if (starts)
    {
        gearbox.RequestGear(1);
        down = kShiftDelay;
    }
    if (starts || input_.reverses)
        return;
    const int gear = gearbox.GetAutomaticGear(), current = gearbox.currentGear;
    if (gear > current && up <= 0.0f)
    {
        gearbox.RequestGear(gear);
        down = kShiftDelay;
    }
    else if (gear < current && down <= 0.0f)
    {
        gearbox.RequestGear(gear);
        up = kShiftDelay;
    }
}
