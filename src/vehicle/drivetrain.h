#pragma once

#include "vehicle/car_engine.h"
#include "vehicle/differential.h"
#include "vehicle/gearbox.h"

class Car;

enum DriveType
{
    REAR_WHEEL_DRIVE = 1,
    FRONT_WHEEL_DRIVE,
    ALL_WHEEL_DRIVE,
};

// From the engine through clutch and gearbox to the driven wheels.
class Drivetrain
{
public:
    explicit Drivetrain(Car& car);

    void Connect(); // once the wheels exist
    void Setup();   // whenever the car's parameters change
    void Reset();
    void SetSpeed(float speed); // sets all spin rates for a speed in m/s

    // Each step, in this order: before the tyre forces, after them, after the movement.
    void UpdateEngine();
    void ApplyEngineTorque(float stepSeconds);
    void Integrate(float stepSeconds);

    void UpdateRatios() { engine.UpdateRatios(); }
    float DrivenWheelRadius() const;
    float DrivenWheelSpeed() const; // m/s over the ground

    Car& car;
    CarEngine engine;
    Gearbox gearbox;
    Differential finalDrive;
    Differential frontAxle, rearAxle; // only with all-wheel drive
    const DriveType driveType;
    float clutchEngagement = 0.0f; // 0 open, 1 closed

private:
    void MoveClutch();
    void SolveDifferentials(float wheelTorque, float stepSeconds);

    float clutchCapacity_ = 0.0f; // N m while it slips
    float stall_ = 1.0f;          // how much clutch torque a stalling engine feels
    bool clutchLocked_ = true;
};
