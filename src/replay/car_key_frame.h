#pragma once

#include "core/maths.h"
#include "replay/key_channels.h"

#include <array>
#include <bit>
#include <cstdint>
#include <span>

class Car;

// Everything a recording keeps about a car at one moment.
struct CarKeyFrame
{
    struct Motion
    {
        float throttle = 0.0f;
        float brake = 0.0f; // in a throw: its seed, as a fraction of CarDamage::kLastSeed
        float handbrake = 0.0f, steering = 0.0f, rpm = 0.0f;
        // Of the car's body. In a throw, the driver's initial motion, with the direction ahead as the spin.
        Quaternion rotation;
        Vector3 position, velocity, angularVelocity;
        std::array<float, 4> springs{}; // compression, as a fraction of the travel
        std::array<float, 4> wheelSpins{};
        float driveSpin = 0.0f;             // of the differential
        std::array<float, 4> springRates{}; // kWheelIsOff if the wheel is missing
        float nitro = 0.0f;
    };

    enum Mark
    {
        GEAR,  // from 0 for reverse
        VALID, // the car was in the race; without it, nothing else counts
        WRECKED,
        THROWN, // the driver leaves the car at this key
        GHOST,
        PLACED, // the car was reset to another place
        MARKS,
    };
    static constexpr std::array<uint8_t, MARKS> kMarkBits{3, 1, 1, 1, 1, 1};
    static constexpr size_t kMostBytes = 512;
    static constexpr float kWheelIsOff = -10.0f;

    static std::span<const ChannelFormat> Formats();
    using Floats = std::array<float, sizeof(Motion) / sizeof(float)>;
    Floats Numbers() const { return std::bit_cast<Floats>(motion); }
    void SetNumbers(const Floats& floats) { motion = std::bit_cast<Motion>(floats); }

    void Capture(const Car& car); // everything except a throw
    void CaptureThrow(const Car& car);

    int32_t time = 0; // ms
    Motion motion;
    std::array<uint8_t, MARKS> marks{};
};

// The state between two keys, on a curve that matches both keys' positions and velocities. `share` goes from
// 0 to 1. The marks are the first key's.
CarKeyFrame InterpolateCar(const CarKeyFrame& from, const CarKeyFrame& to, float share);
