#pragma once

class CarParams;

// A car that drives straight ahead at full throttle: enough to compare cars in the garage.
class AccelerationModel
{
public:
    explicit AccelerationModel(const CarParams& car) : car_(car) {}

    // Steps of 10 ms until the car does 148 km/h, at most one less than given.
    int Run(int maxSteps);

private:
    void Step();
    float EngineTorque(float rpm, float speedKmh) const; // a share of the peak
    float Ratio(int gear) const;

    const CarParams& car_;
    float speed_ = 0.1f;     // m/s
    float wheelSpin_ = 0.0f; // rad/s
    float rpm_ = 0.0f;
    int gear_ = 1;
};
