#pragma once

#include "app/car_state.h"
#include "audio/chassis_sound.h"
#include "audio/engine_sound.h"
#include "audio/impact_sound.h"
#include "audio/surface_sound.h"
#include "audio/wind_sound.h"

#include <string>

// What a car's sounds need beyond its visible state.
struct HeardCar
{
    CarState state;
    int engagedGear = 0;                // changes at once, not when the clutch closes
    std::array<int, 4> surfaceSounds{}; // below each wheel, from 1; 0 for none
    float suspension = 0.0f;            // N, average of the springs
    float lowestWheel = 0.0f;           // height of the wheel's centre, in metres
    float nitroLevel = 0.0f;            // 0 to 1, of a full tank
    bool scrapes = false;               // against something that gives off sparks
    Vector3 driver;                     // position of the driver
};

// All sounds of one car. A player's own car has many, other cars only an engine.
class CarSounds
{
public:
    struct Set
    {
        bool isOwn = false;
        bool wholeEngine = false; // off with more than two views: there would not be enough channels
    };

    // Call this before loading the sample bank. The table describes the engine.
    void Load(const std::string& engineTable, Set set);
    void Start(); // with each start or restart of the race
    void Stop();
    // Once a frame. `nearby` counts the cars around the listener, at least 1.
    void Update(const HeardCar& car, float nearby, int frameMs);

    // A force-feedback jolt, up to 255; 0 until the next one.
    int TakeJolt() { return std::exchange(jolt_, 0); }

    EngineSound engine;

private:
    void UpdateEngine(const HeardCar& car, float nearby, int frameMs);
    void UpdateOwn(const HeardCar& car, int frameMs);
    bool BurnsNitro(const HeardCar& car) const;

    Set set_;
    WindSound wind_;
    ChassisSound chassis_;
    SurfaceSound surface_;
    ImpactSound impact_;
    int engagedGear_ = 0;
    int place_ = 0; // from the effect map
    int jolt_ = 0;
    bool isLoaded_ = false;
};
