#pragma once

#include "core/maths.h"

struct CameraSettings;
class CameraNode;
class RigidBody;
class Track;

// A player and his car in one step, as cameras see them. They ask nobody else, so a camera can be
// tried on two bodies without a car.
struct CameraSubject
{
    const RigidBody* car = nullptr;
    const RigidBody* driver = nullptr;     // his head, by which he is followed
    const RigidBody* driverHips = nullptr; // and by which his throws are measured
    Vector3 heading{0, 0, 1};              // of the car, over the ground
    Vector3 head, headMotion;              // the seated driver's, along the car's axes
    int resets = 0;                        // grows when the car is put somewhere
    bool isDriverOut = false;
    bool isThrowOver = false; // of a stunt: what counts is the goal
    bool isOut = false;       // of the race
    bool isOnPodium = false;  // among its first three
    bool looksBack = false;
};

// What a rig and its parts know.
struct CameraContext : CameraSubject
{
    CameraNode* node = nullptr;          // the eye, which the rig moves
    const RigidBody* followed = nullptr; // whom the camera stays with
    const RigidBody* target = nullptr;   // and whom it looks at
    const Track* track = nullptr;        // the ground and the walls, where there are any
    const CameraSettings* settings = nullptr;
    bool active = false;          // somebody sees it
    bool lookBackChanged = false; // in this step
};
