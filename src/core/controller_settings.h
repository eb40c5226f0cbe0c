#pragma once

#include "core/hashes.h"

#include <cstdint>

// The player's control options, one record for the whole program. The options file fills it in, scripts
// change it, and controllers apply it whenever the game changes state.
struct ControllerSettings
{
    Guid guid{}; // the device for steering; the options file stores it as text from GuidToHex
    int32_t controller = 0;
    bool forceFeedback = true;
    int32_t forceMagnitude = 100; // percent, as are the next three
    int32_t sensitivity = 90;
    int32_t deadZone = 0;
    int32_t saturation = 90;
    int32_t layout = 0;
    // No effect; kept for old files.
    float digitalCenteringSpeed = 0.999f;
    float digitalSteeringMaxSpeed = 1.85f;
    float digitalSteeringMinSpeed = 1.25f;
};

ControllerSettings& GetControllerSettings();
