#pragma once

#include "core/maths.h"
#include "world/parallel_shadow.h"

#include <optional>

class Car;
class Track;
class TrackScene;

// Keeps the picture of a car in step with its physics.
class CarVisuals
{
public:
    explicit CarVisuals(Car& car) : car_(car) {}

    // Gives the loaded car its tyres and shadows.
    void Assemble();
    void AttachToTrack(const Track& track); // its light, and what shows in the paint
    void AddToScene(TrackScene& scene);
    void RemoveFromScene(TrackScene& scene);
    void Reset() { headMotion = {}, steeringShake_ = 0.0f; }

    // Once a picture, after the steps.
    void Update(float seconds);
    void Hide(bool isHidden);

    Vector3 headMotion; // of the driver, along the car's axes, up to 1

private:
    void ShakeSteeringWheel(float seconds);
    void MoveHead(float seconds);
    void MoveSuspension();
    void SpinFan();
    void SeatDriver();
    void UpdateMatrices();
    void UpdateGhost();
    void CastWheelShadows();

    Car& car_;
    float steeringShake_ = 0.0f;
    float inTheWay_ = 0.0f; // s, of the camera
    bool isSeenThrough_ = false;
    std::optional<ParallelShadow> carShadow_, driverShadow_;
};
