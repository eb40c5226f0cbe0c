#pragma once

class CarParams;

// A car accelerating in a straight line at full throttle: enough to compare cars in the garage.
class AccelerationModel
{
public:
    explicit AccelerationModel(const CarParams& car) : car_(car) {}

    // The number of 10 ms steps to reach 148 km/h, always below `maxSteps`.
    int Run(int maxSteps);

private:
    void Step();
    float EngineTorque(float rpm, float speedKmh) const; // fraction of the peak
    float Ratio(int gear) const;

    const CarParams& car_;
    float speed_ = 0.1f;     // m/s
    float wheelSpin_ = 0.0f; // rad/s
    float rpm_ = 0.0f;
    int gear_ = 1;
};
