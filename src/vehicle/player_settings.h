#pragma once

#include "core/mapped_property.h"

#include <array>
#include <cstdint>

// How quickly the wheel follows a stick, and how far it turns at speed.
struct SteeringSettings
{
    float sensitivity = 0.5f; // 1: the wheel turns as the stick does; 0: with its third power
    // Locks a second: for small changes of the stick, and for changes beyond maxAtDelta locks a second.
    float minAnalogSpeed = 1.0f, maxAnalogSpeed = 5.528f;
    float minAtDelta = 0.1f, maxAtDelta = 1.0f;

    // At these speeds, in km/h, so much of the lock is left, and so much of the wheel's own speed.
    using Rates = float[4];
    Rates limitSpeed = {20, 90, 200, 300};
    Rates limitRate = {0.9f, 0.75f, 0.4f, 0.4f};
    Rates speedRate = {1, 1, 1, 1};

    // The share at a speed in m/s, in between in proportion; 1 for a car that stands.
    float RateAt(const Rates& rates, float speed) const;
};

struct NitroSettings
{
    // Gains in seconds of nitro
    float ragdollingGain = 1.0f;
    float regenerationRate = 0.05f;       // in a second, for each place behind the first and one
    float regenerationRateTest = 1500.0f; // in a second, in a top-speed test
    int32_t airtimeTolerance = 0;         // ms of a jump that count nothing
    float airtimeRate = 5.0f;             // in a second of flight
    float carCrashMinVel = 30.0f;         // m/s given to the other car
    float carCrashMaxVel = 1.0f;          // above that, for the full gain
    float carCrashGain = 1.0f;            // times 0.09
    float objectBonusFactor = 0.0f;       // for a thing that is knocked over, times its BonusTypeMayhem
};

struct BonusSettings
{
    // Who hit a car hard enough (m/s) and shortly before (ms) is credited with what follows, and
    // with him all whose hits lie within the piggyback time of his.
    struct Credit
    {
        float minCrashVelocity = 0.0f;
        int32_t contactThreshold = 10'000;
        int32_t piggybackThreshold = 1000;
    };
    std::array<Credit, 3> credits; // for a flip, a thrown driver, a wreck

    // m/s given to the other car
    float whammo = 10.0f;
    float powerHit = 20.0f;
    float blastOut = 35.0f;
};

struct PlayerSettings
{
    SteeringSettings steering;
    NitroSettings nitro;
    BonusSettings bonus;
};

const PlayerSettings& GetPlayerSettings();

// Shares them with the property database while a race runs.
class PlayerSettingsTables
{
public:
    PlayerSettingsTables();

private:
    MappedTable steering_, nitro_, bonus_;
};
