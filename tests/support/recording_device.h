#pragma once

#include "platform/game_device.h"

#include <map>

// A game device whose inputs a test sets, and that records its force feedback.
class RecordingDevice : public platform::GameDevice
{
public:
    explicit RecordingDevice(platform::GameDeviceInfo about = {.name = "Wheel",
                                                               .vendor = 0x1234,
                                                               .product = 0x5678,
                                                               .type = platform::GameDeviceInfo::Type::Wheel,
                                                               .hasForces = true})
        : info(std::move(about))
    {
    }

    const platform::GameDeviceInfo& GetInfo() const override { return info; }
    platform::DeviceInput GetDefaultInput(platform::DrivingInput input) const override
    {
        using Kind = platform::DeviceInput::Kind;
        switch (input)
        {
        case platform::DrivingInput::Steer:
            return {Kind::Axis, 0};
        case platform::DrivingInput::Accelerate:
            return {Kind::Axis, 1};
        case platform::DrivingInput::Handbrake:
            return {Kind::Button, 3};
        default:
            return {};
        }
    }
    bool Read(platform::GameDeviceState& now) override
    {
        now = state;
        return true;
    }

    void SetForceGain(int percent) override { gain = percent; }
    void SetAutoCenter(bool on) override { centersItself = on; }
    bool PlayEffect(int slot, const platform::ForceEffect& effect) override
    {
        ++requests;
        if (!refuses)
            felt[slot] = effect;
        return !refuses;
    }
    void StopEffect(int slot) override { felt.erase(slot); }

    platform::GameDeviceInfo info;
    platform::GameDeviceState state;
    std::map<int, platform::ForceEffect> felt; // playing at the moment
    int requests = 0;
    int gain = 0;
    bool centersItself = false;
    bool refuses = false;
};
