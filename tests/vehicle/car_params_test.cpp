#include "vehicle/car_params.h"

#include <gtest/gtest.h>

#include <cmath>

namespace
{
// Power in watts, from the curve's share of the peak torque.
float PowerAt(const EngineParams& engine, float peakTorque, int rpm)
{
    return engine.torqueCurve[rpm / 100] * peakTorque * static_cast<float>(rpm) * static_cast<float>(M_PI) /
           30;
}
} // namespace

TEST(TorqueCurve, GoesThroughTheEnginesPowerPoints)
{
    constexpr float kPeakTorque = 150.0f;
    EngineParams engine;
    engine.zeroPowerRpm = 500.0f;
    engine.peakTorqueRpm = 3500.0f;
    engine.peakPowerRpm = 6000.0f;
    engine.peakPower = 80'000.0f;
    engine.redLineRpm = 6800.0f;
    BuildTorqueCurve(engine, kPeakTorque);

    // Power rises in a straight line up to the peak torque, then in a curve over its own peak.
    const float powerAtPeakTorque = PowerAt(engine, kPeakTorque, 3500);
    EXPECT_NEAR(engine.torqueCurve[35], 1.0f, 1e-4f);
    EXPECT_NEAR(PowerAt(engine, kPeakTorque, 2000), powerAtPeakTorque / 2, 10.0f);
    EXPECT_NEAR(PowerAt(engine, kPeakTorque, 6000), engine.peakPower, 10.0f);
    for (int sample = 0; sample <= 5; ++sample)
        EXPECT_EQ(engine.torqueCurve[sample], 0.0f) << sample;

    // Three quarters are left where the fall is 0.6 times as wide as the rise from there.
    const float rise = 500 + 0.75f * engine.peakPower / (powerAtPeakTorque / 3000);
    const float fall = 6000 + 0.6f * (6000 - rise);
    const int below = static_cast<int>(fall / 100) * 100;
    EXPECT_GE(PowerAt(engine, kPeakTorque, below), 0.75f * engine.peakPower);
    EXPECT_LE(PowerAt(engine, kPeakTorque, below + 100), 0.75f * engine.peakPower);
    EXPECT_EQ(engine.torqueCurve[EngineParams::kCurveSamples - 1], 0.0f);
}
