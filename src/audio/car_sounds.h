#pragma once

#include "app/car_state.h"
#include "audio/chassis_sound.h"
#include "audio/engine_sound.h"
#include "audio/impact_sound.h"
#include "audio/surface_sound.h"
#include "audio/wind_sound.h"

#include <string>

// What a car's sounds need beside the state that everybody sees.
struct HeardCar
{
    CarState state;
    int engagedGear = 0;                // at once, not when the clutch is closed
    bool isAtLimiter = false;           // more throttle brings no more revs
    std::array<int, 4> surfaceSounds{}; // below each wheel, from 1; 0: none
    float suspension = 0.0f;            // N, the mean of the springs
    float lowestWheel = 0.0f;           // height of its centre, m
    float nitroLevel = 0.0f;            // share of the tank
    bool scrapes = false;               // over something that gives sparks
    Vector3 driver;                     // where he is
};

// All sounds of one car. A player's own has many; those of others have an engine.
class CarSounds
{
public:
    struct Set
    {
        bool isOwn = false;
        bool wholeEngine = false; // with more than two views there are not channels enough
    };

    // Before the bank is loaded. The table is the engine's.
    void Load(const std::string& engineTable, Set set);
    void Start(); // of each run
    void Stop();
    // Once a picture. `nearby` counts the cars around the listener, from 1 on.
    void Update(const HeardCar& car, float nearby, int frameMs);

    // What the driver's hands shall feel, up to 255; once.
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
    int place_ = 0; // what the effect map calls it
    int jolt_ = 0;
    bool isLoaded_ = false;
};
