#pragma once

#include "core/maths.h"
#include "replay/key_channels.h"

#include <array>
#include <bit>
#include <cstdint>
#include <span>

class Car;

// A moment of a car: all that a recording keeps of it.
struct CarKeyFrame
{
    struct Motion
    {
        float throttle = 0.0f;
        float brake = 0.0f; // of a throw its seed, as a share of CarDamage::kLastSeed
        float handbrake = 0.0f, steering = 0.0f, rpm = 0.0f;
        // Of the body; of a throw how the driver begins to fly, and as last the direction ahead.
        Quaternion rotation;
        Vector3 position, velocity, angularVelocity;
        std::array<float, 4> springs{}; // compressed by so much of their way
        std::array<float, 4> wheelSpins{};
        float driveSpin = 0.0f;             // of the differential
        std::array<float, 4> springRates{}; // kWheelIsOff where there is none
        float nitro = 0.0f;
    };

    enum Mark
    {
        GEAR,  // from 0, which is reverse
        VALID, // it was in the race; all else means nothing without
        WRECKED,
        THROWN, // the driver leaves the car now
        GHOST,
        PLACED, // it was put somewhere else
        MARKS,
    };
    static constexpr std::array<uint8_t, MARKS> kMarkBits{3, 1, 1, 1, 1, 1};
    static constexpr size_t kMostBytes = 512;
    static constexpr float kWheelIsOff = -10.0f;

    static std::span<const ChannelFormat> Formats();
    using Floats = std::array<float, sizeof(Motion) / sizeof(float)>;
    Floats Numbers() const { return std::bit_cast<Floats>(motion); }
    void SetNumbers(const Floats& floats) { motion = std::bit_cast<Motion>(floats); }

    void Capture(const Car& car); // all but a throw
    void CaptureThrow(const Car& car);

    int32_t time = 0; // ms
    Motion motion;
    std::array<uint8_t, MARKS> marks{};
};

// Between two keys, on the way that leaves the first and meets the second at their speeds. The share
// goes from 0 to 1. The marks are the first one's.
CarKeyFrame InterpolateCar(const CarKeyFrame& from, const CarKeyFrame& to, float share);
