#pragma once

#include "core/hashes.h"

#include <cstdint>

// The player's control options. One record for the whole program: the options file
// fills it and scripts change it, the controllers take it over when the game
// changes its state.
struct ControllerSettings
{
    Guid guid{}; // the device that steers; GuidToHex gives the text of the options file
    int32_t controller = 0;
    bool forceFeedback = true;
    int32_t forceMagnitude = 100; // percent, like the next three
    int32_t sensitivity = 90;
    int32_t deadZone = 0;
    int32_t saturation = 90;
    int32_t layout = 0;
    float digitalCenteringSpeed = 0.999f;
    float digitalSteeringMaxSpeed = 1.85f;
    float digitalSteeringMinSpeed = 1.25f;
};

ControllerSettings& GetControllerSettings();
