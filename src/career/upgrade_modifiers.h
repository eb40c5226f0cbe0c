#pragma once

#include <array>

// The qualities of a car that upgrades improve, each from 0 (stock) to 1 (the best there is). Upgrade tables
// use these keys, and car parameters are interpolated by them.
enum UpgradeModifier
{
    MODIFIER_RPM_LIMIT,
    MODIFIER_NITRO_POWER,
    MODIFIER_NITRO_SIZE,
    MODIFIER_ENGINE_TURBO,
    MODIFIER_ENGINE_CURVE,
    MODIFIER_ENGINE_TORQUE,
    MODIFIER_ENGINE_FLYWHEEL,
    MODIFIER_DURABILITY,
    MODIFIER_WEIGHT,
    MODIFIER_HANDLING,
    MODIFIER_BRAKES,
    MODIFIER_ARCADE,
    MODIFIER_SUSPENSION,
    MODIFIER_ROLLBAR,
    MODIFIER_SUSPENSION_BALANCE,
    MODIFIER_GEARBOX,
    MODIFIER_AERODYNAMICS,
    MODIFIER_SPEED_LIMIT,
    MODIFIER_SUBJECTIVE_HANDLING,
    kNumUpgradeModifiers,
};

constexpr const char* kUpgradeModifierKeys[kNumUpgradeModifiers] = {
    "RpmLimit",
    "NitroPower",
    "NitroSize",
    "EngineTurbo",
    "EngineCurve",
    "EngineTorque",
    "EngineFlywheel",
    "Durability",
    "Weight",
    "Handling",
    "Brakes",
    "Arcade",
    "Suspension",
    "Rollbar",
    "SuspensionBalance",
    "Gearbox",
    "Aerodynamics",
    "SpeedLimit",
    "SubjectiveHandling",
};

using UpgradeModifiers = std::array<float, kNumUpgradeModifiers>;
