#pragma once

#include "core/mapped_property.h"

#include <array>
#include <cstdint>

// How fast the steering follows a stick or keys, and how much lock speed allows.
struct SteeringSettings
{
    float sensitivity = 0.5f; // 1: steering is proportional to the stick; 0: to its cube
    // Full locks per second: for small stick movements, and for those above maxAtDelta (locks/s).
    float minAnalogSpeed = 1.0f, maxAnalogSpeed = 5.528f;
    float minAtDelta = 0.1f, maxAtDelta = 1.0f;

    // The remaining lock, and the remaining steering speed, at each of these speeds in km/h.
    using Rates = float[4];
    Rates limitSpeed = {20, 90, 200, 300};
    Rates limitRate = {0.9f, 0.75f, 0.4f, 0.4f};
    Rates speedRate = {1, 1, 1, 1};

    // Keys: how much of the lock is lost about a second after releasing them, and locks per second near the
    // centre and at full lock.
    float centeringSpeed = 0.99f;
    float minDigitalSpeed = 1.5f, maxDigitalSpeed = 3.5f;
    float digitalThreshold = 0.0f; // no effect

    // Interpolates the rates for a speed in m/s; 1 at standstill.
    float RateAt(const Rates& rates, float speed) const;
};

struct NitroSettings
{
    // Gains, in seconds of nitro.
    float ragdollingGain = 1.0f;
    float regenerationRate = 0.05f;       // per second, for every place: 1 for the leader, 2 for the second
    float regenerationRateTest = 1500.0f; // per second, in a speed test
    int32_t airtimeTolerance = 0;         // ms at the start of a jump that earn nothing
    float airtimeRate = 5.0f;             // per second in the air
    float carCrashMinVel = 30.0f;         // m/s dealt to the other car
    float carCrashMaxVel = 1.0f;          // m/s above that for the full gain
    float carCrashGain = 1.0f;            // times 0.09
    float objectBonusFactor = 0.0f;       // per object knocked over, times its BonusTypeMayhem
};

struct BonusSettings
{
    // Whoever hit a car hard enough (m/s) and recently enough (ms) gets credit for what happens to it, along
    // with everybody whose hits were within the piggyback time.
    struct Credit
    {
        float minCrashVelocity = 0.0f;
        int32_t contactThreshold = 10'000;
        int32_t piggybackThreshold = 1000;
    };
    std::array<Credit, 3> credits; // for a flip, a thrown driver and a wreck

    // m/s dealt to the other car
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

// Links them to the property database while a race runs.
class PlayerSettingsTables
{
public:
    PlayerSettingsTables();

private:
    MappedTable steering_, nitro_, bonus_;
};
