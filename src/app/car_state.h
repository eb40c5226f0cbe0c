#pragma once

#include "core/maths.h"

#include <array>

// What a wheel has below it. Each wheel keeps one.
struct WheelContact
{
    bool inContact = false;
    int surface = 0; // of Track::surfaces: tyres, sounds, marks, dust
    Vector3 contactPoint, contactNormal;
    float load = 0.0f;                    // N
    float spinRate = 0.0f, radius = 0.0f; // rad/s, m
    float contactSlipVelocity = 0.0f;     // m/s, above 0 when it spins
    float contactLateralVelocity = 0.0f;  // m/s, to the side
};

// A car as sounds, cameras and displays see it. Car::GetState gathers it when asked, so that no
// copy grows old.
struct CarState
{
    Matrix4 pose; // rows: right, up, ahead, centre of mass
    Vector3 velocity;
    Vector3 headMotion; // the driver's, along the car's axes
    float rpm = 0.0f, throttle = 0.0f, steering = 0.0f;
    int gear = 0; // -1 reverse, 0 neutral
    float nitro = 0.0f, nitroReserve = 0.0f;
    float damage = 0.0f; // 1: wrecked
    int resets = 0;      // it was put somewhere: springs and cameras start anew
    bool driverOut = false;
    std::array<WheelContact, 4> wheels; // front left, front right, rear right, rear left
};

// How a car appears in the view that is drawn next.
enum CarVisibility
{
    CAR_SHOWN = 1,
    CAR_AROUND_CAMERA = 2, // the camera sits inside, and the body would be in its way
};
