#pragma once

class Car;

// Detects a car that cannot continue: airborne for too long, out of the world, or stuck.
class ResetDetection
{
public:
    void Clear() { *this = {}; }
    // Every step. Requests a reset when needed.
    void Update(Car& car, int stepMs);

private:
    enum State
    {
        DRIVING,
        AIRBORNE,
        STUCK,
    };

    void CountGround(int wheels, int stepMs);
    bool CanHardlyMove(const Car& car) const;
    void Enter(State state, int stepMs);

    State state_ = DRIVING;
    int stateMs_ = 0;
    int fullThrottleMs_ = 0;
    bool onGround_ = true; // with at least three wheels, ignoring short hops
    int groundChangeMs_ = 0;
};
