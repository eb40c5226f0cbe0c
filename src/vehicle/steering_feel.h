#pragma once

class Car;
class Controller;
class ForceFeedback;

// What the driver's hands feel: the front tyres, the ground, and every hit. It works in ticks
// of 20 ms; an old wheel takes one change in each.
class SteeringFeel
{
public:
    void Clear() { *this = {}; }
    // Once a picture, for a player with a controller.
    void Update(Car& car, Controller& controller, int frameMs);

private:
    void Tick(Car& car, Controller& controller, ForceFeedback& feedback);
    void UpdateShake(const Car& car);
    bool PlayImpact(Car& car, ForceFeedback& feedback, bool isSlow);
    void PlayRoad(const Car& car, ForceFeedback& feedback, int effect) const;

    int tickMs_ = 0;
    int impactMs_ = 0;   // since the strongest hit was looked for
    int pattern_ = 0;    // of the effects, for a device that takes one at a time
    float shake_ = 0.0f; // sideways, after a hit from the side
    float shakeFading_ = 0.0f;
};
