#pragma once

class Car;
class Controller;
class ForceFeedback;

// Force feedback from the front tyres, the ground and every hit. Runs in ticks of 20 ms, because old wheels
// accept one change per tick.
class SteeringFeel
{
public:
    void Clear() { *this = {}; }
    // Once a frame, for players with a controller.
    void Update(Car& car, Controller& controller, int frameMs);

private:
    void Tick(Car& car, Controller& controller, ForceFeedback& feedback);
    void UpdateShake(const Car& car);
    bool PlayImpact(Car& car, ForceFeedback& feedback, bool isSlow);
    void PlayRoad(const Car& car, ForceFeedback& feedback, int effect) const;

    int tickMs_ = 0;
    int impactMs_ = 0;   // since the last check for the strongest hit
    int pattern_ = 0;    // next effect, for devices that accept only one at a time
    float shake_ = 0.0f; // sideways force after a side impact
    float shakeFading_ = 0.0f;
};
