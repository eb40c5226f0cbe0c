#pragma once

#include "core/maths.h"

#include <array>

// One wheel's contact with the ground.
struct WheelContact
{
    bool inContact = false;
    int surface = 0; // index into Track::surfaces: tyres, sounds, marks, dust
    Vector3 contactPoint, contactNormal;
    float load = 0.0f;                    // N
    float spinRate = 0.0f, radius = 0.0f; // rad/s, m
    float contactSlipVelocity = 0.0f;     // m/s, positive in a wheelspin
    float contactLateralVelocity = 0.0f;  // m/s, sideways
};

// A car as sounds, cameras and the HUD see it. Car::GetState builds it on request, so no copy gets stale.
struct CarState
{
    Matrix4 pose; // rows: right, up, ahead, centre of mass
    Vector3 velocity;
    Vector3 headMotion; // the driver's head, along the car's axes
    float rpm = 0.0f, throttle = 0.0f, steering = 0.0f;
    int gear = 0; // -1 reverse, 0 neutral
    float nitro = 0.0f, nitroReserve = 0.0f;
    float damage = 0.0f; // 1 is wrecked
    int resets = 0;      // how often the car was moved elsewhere: springs and cameras restart
    bool driverOut = false;
    std::array<WheelContact, 4> wheels; // front left, front right, rear right, rear left
};

// How a car is drawn in the next view.
enum CarVisibility
{
    CAR_SHOWN = 1,
    CAR_AROUND_CAMERA = 2, // the camera is inside, where the body would block it
};
