#pragma once

#include "vehicle/drivetrain_node.h"

#include <array>

class Drivetrain;

enum : int
{
    GEAR_REVERSE = -1,
    GEAR_NEUTRAL = 0,
};

// Changes gears: the clutch opens, the gear is set, the clutch closes.
class Gearbox : public DrivetrainNode
{
public:
    explicit Gearbox(Drivetrain& drivetrain) : drivetrain_(drivetrain) {}

    void Setup();
    void ComputeShiftSpeeds(); // after all other parts of the drivetrain
    void Reset() override;
    void Integrate(float stepSeconds) override;

    // What the driver wants; nothing beyond the gears that there are.
    void RequestGear(int gear);
    void SetGear(int gear);      // at once, and the change goes on
    void EngageAtOnce(int gear); // there was no change
    // What an automatic gearbox would take now.
    int GetAutomaticGear() const;
    // Neutral while a change is less than half done.
    int GetDisplayGear() const;
    // How far the clutch is closed by the change, 0 to 1.
    float ShiftClutch() const;

    int currentGear = GEAR_NEUTRAL;
    int requestedGear = GEAR_NEUTRAL;
    std::array<float, 7> upshiftSpeed{}; // km/h at which gear 1 and so on is left upwards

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
