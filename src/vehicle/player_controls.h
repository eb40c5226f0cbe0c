#pragma once

#include <cstdint>

class Car;
class Controller;

// Steering and pedals: read from the controller once a frame, smoothed every step, and passed to the car.
class PlayerControls
{
public:
    // Bits of `held`
    enum Hold
    {
        HOLD_BRAKE = 1,
        HOLD_NEUTRAL = 2,
        HOLD_CAR = HOLD_BRAKE | HOLD_NEUTRAL, // on the grid and after the end
        HOLD_SOFTLY = 4,                      // with HOLD_BRAKE: the car rolls to a stop
    };

    // Lets go of steering and pedals, and forgets the input behind them.
    void Clear();
    void ClearDriving(); // pedals, steering and looking back

    // Once a frame. Ignores the controller while `locked`.
    void Sample(const Controller* controller, int32_t raceClock, int frameMs);
    // Once a step: moves pedals and steering towards the input.
    void Advance(float stepSeconds, float speed);
    // Passes them to the car, along with gear changes.
    void Apply(Car& car, int32_t raceClock, float stepSeconds);

    int held = 0;
    bool locked = false; // no human input: before the countdown, in menus, when out of the race
    bool automaticGearbox = true;
    bool nitroAllowed = true; // in stunts, the button launches the driver instead

    float steering = 0.0f; // -1 left to 1 right
    float throttle = 0.0f; // this and the rest: 0 to 1
    float brake = 0.0f;
    float handbrake = 0.0f;
    float nitro = 0.0f;

    bool looksBack = false;
    int startPenaltyMs = 0; // penalty for wrong revs at the start

private:
    // A control follows whichever moved last: an axis or a key.
    struct Pedal
    {
        bool isKey = false;
        bool isDown = false;
    };

    struct Input
    {
        Pedal throttle, brake;
        bool left = false, right = false, handbrake = false, nitro = false;
        bool steersByKeys = false;
        bool isWheel = false;
        float steeringTarget = 0.0f;   // of the axis
        float steeringFiltered = 0.0f; // follows the target within a frame
        float steeringChange = 0.0f;   // this frame's, spread over its steps
        float largestSteering = 0.0f;  // since the key went down
        int frameMs = 10;
        int gearRequest = 0;
        float upShiftDelay = 0.0f, downShiftDelay = 0.0f; // s
        bool reverses = false;
    };

    void SampleSteering(const Controller& controller);
    static void SamplePedal(const Controller& controller, int analog, int control, Pedal& pedal,
                            float& value);
    void SteerByKeys(float stepSeconds);
    void SteerByAxis(float stepSeconds, float speed);
    void RevOnGrid(Car& car);
    void ShiftByHand(Car& car, float brakePedal);
    void ShiftAutomatically(Car& car, float brakePedal, float stepSeconds);

    Input input_;
};
