#pragma once

#include "vehicle/drivetrain_node.h"

#include <array>

class Drivetrain;

enum : int
{
    GEAR_REVERSE = -1,
    GEAR_NEUTRAL = 0,
};

// Changes gears: opens the clutch, sets the gear, closes the clutch.
class Gearbox : public DrivetrainNode
{
public:
    explicit Gearbox(Drivetrain& drivetrain) : drivetrain_(drivetrain) {}

    void Setup();
    void ComputeShiftSpeeds(); // after the rest of the drivetrain is set up
    void Reset() override;
    void Integrate(float stepSeconds) override;

    // The driver's choice; ignored if there is no such gear.
    void RequestGear(int gear);
    void SetGear(int gear);      // at once; a gear change in progress continues
    void EngageAtOnce(int gear); // without a gear change
    // What an automatic gearbox would choose now.
    int GetAutomaticGear() const;
    // Neutral during the first half of a gear change.
    int GetDisplayGear() const;
    // How far a gear change has closed the clutch, 0 to 1.
    float ShiftClutch() const;

    int currentGear = GEAR_NEUTRAL;
    int requestedGear = GEAR_NEUTRAL;
    std::array<float, 7> upshiftSpeed{}; // km/h to shift up from each gear

private:
    enum ShiftState
    {
        IDLE,
        RELEASING,
        ENGAGING,
    };

    float PullAt(int gear, float speed) const;
    float RpmAt(int gear, float speed) const;

    Drivetrain& drivetrain_;
    ShiftState shiftState_ = IDLE;
    float shiftTimer_ = 0.0f; // s
};
