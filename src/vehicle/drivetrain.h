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

// From the engine over clutch and gearbox to the driven wheels.
class Drivetrain
{
public:
    explicit Drivetrain(Car& car);

    void Connect(); // to the wheels, once there are any
    void Setup();   // from the car's parameters, whenever they changed
    void Reset();
    void SetSpeed(float speed); // all turns as at that speed, in m/s

    // In each step, in this order: before the tyres' forces, after them, after the movement.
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
    Differential frontAxle, rearAxle; // only with four driven wheels
    const DriveType driveType;
    float clutchEngagement = 0.0f; // 0 open to 1 closed

private:
    void MoveClutch();
    void SolveDifferentials(float wheelTorque, float stepSeconds);

    float clutchCapacity_ = 0.0f; // N m that it carries while it slips
    float stall_ = 1.0f;          // what a dying engine feels of the clutch
    bool clutchLocked_ = true;
};
