#pragma once

class Car;

// Notices when a car can't go on: it flies for too long, left the world, or is stuck.
class ResetDetection
{
public:
    void Clear() { *this = {}; }
    // In each step: then it asks for the way back.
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
    bool onGround_ = true; // with three wheels or more, leaving out short hops
    int groundChangeMs_ = 0;
};
