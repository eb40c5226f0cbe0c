#pragma once

#include "core/maths.h"

struct CameraSettings;
class CameraNode;
class RigidBody;
class Track;

// A player and their car in one step, as cameras see them. Cameras use nothing else, so they can be tested on
// two bodies without a car.
struct CameraSubject
{
    const RigidBody* car = nullptr;
    const RigidBody* driver = nullptr;     // the head, which cameras follow
    const RigidBody* driverHips = nullptr; // where throws are measured
    Vector3 heading{0, 0, 1};              // of the car, over the ground
    Vector3 head, headMotion;              // of the seated driver, along the car's axes
    int resets = 0;                        // goes up whenever the car is repositioned
    bool isDriverOut = false;
    bool isThrowOver = false; // in a stunt; from then on only the goal matters
    bool isOut = false;       // out of the race
    bool isOnPodium = false;  // finished in the top three
    bool looksBack = false;
};

// What a rig and its parts work with.
struct CameraContext : CameraSubject
{
    CameraNode* node = nullptr;          // the camera itself, moved by the rig
    const RigidBody* followed = nullptr; // the body it stays with
    const RigidBody* target = nullptr;   // the body it looks at
    const Track* track = nullptr;        // ground and walls; may be null
    const CameraSettings* settings = nullptr;
    bool active = false;          // its image is on screen
    bool lookBackChanged = false; // in this step
};
