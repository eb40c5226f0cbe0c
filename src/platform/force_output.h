#pragma once

#include "platform/game_device.h"

#include <SDL.h>

#include <memory>

namespace platform
{
// How a device lets its player feel something: with motors that push back, or with ones that only shake.
class ForceOutput
{
public:
    // Null for a device with neither.
    static std::unique_ptr<ForceOutput> Open(SDL_Joystick* joystick);
    virtual ~ForceOutput() = default;

    virtual void SetGain(int percent) = 0;
    virtual void SetAutoCenter(bool on) = 0;
    virtual bool Play(int slot, const ForceEffect& effect) = 0;
    virtual void Stop(int slot) = 0;
    virtual void Update() {} // call regularly while an effect is playing
};

SDL_HapticEffect ToHapticEffect(const ForceEffect& effect);
} // namespace platform
