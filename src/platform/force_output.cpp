#include "platform/force_output.h"

#include <algorithm>

namespace platform
{
namespace
{
constexpr int kFullForce = 10000;

Sint16 Signed(int value)
{
    return static_cast<Sint16>(std::clamp(value, -kFullForce, kFullForce) * 0x7FFF / kFullForce);
}

Uint16 Unsigned(int value)
{
    return static_cast<Uint16>(std::clamp(value, 0, kFullForce) * 0xFFFF / kFullForce);
}

Uint16 ToMs(uint32_t microseconds)
{
    return static_cast<Uint16>(std::min<uint32_t>(microseconds / 1000, 0x7FFF));
}

Uint16 TypeOf(ForceEffect::Kind kind)
{
    switch (kind)
    {
    case ForceEffect::Kind::Spring:
        return SDL_HAPTIC_SPRING;
    case ForceEffect::Kind::Damper:
        return SDL_HAPTIC_DAMPER;
    case ForceEffect::Kind::Constant:
        return SDL_HAPTIC_CONSTANT;
    case ForceEffect::Kind::Triangle:
        return SDL_HAPTIC_TRIANGLE;
    case ForceEffect::Kind::SawtoothUp:
        return SDL_HAPTIC_SAWTOOTHUP;
    case ForceEffect::Kind::SawtoothDown:
        return SDL_HAPTIC_SAWTOOTHDOWN;
    default:
        return SDL_HAPTIC_SINE; // square waves as well: SDL has none
    }
}

void FillCondition(SDL_HapticCondition& out, const ForceEffect& effect)
{
    for (size_t axis = 0; axis < effect.conditions.size(); ++axis)
    {
        const ForceEffect::Condition& condition = effect.conditions[axis];
        out.center[axis] = Signed(condition.offset);
        out.left_coeff[axis] = out.right_coeff[axis] = Signed(condition.coefficient);
        out.left_sat[axis] = out.right_sat[axis] = Unsigned(condition.saturation);
        out.deadband[axis] = Unsigned(condition.deadBand);
    }
}

// Force feedback of a wheel or stick that pushes back.
class HapticOutput : public ForceOutput
{
public:
    static constexpr unsigned kForces = SDL_HAPTIC_CONSTANT | SDL_HAPTIC_SPRING | SDL_HAPTIC_DAMPER;

    explicit HapticOutput(SDL_Haptic* haptic) : haptic_(haptic) { effects_.fill({-1, 0, false}); }
    ~HapticOutput() override { SDL_HapticClose(haptic_); }
    HapticOutput(const HapticOutput&) = delete;
    HapticOutput& operator=(const HapticOutput&) = delete;

    void SetGain(int percent) override { SDL_HapticSetGain(haptic_, percent); }
    void SetAutoCenter(bool on) override { SDL_HapticSetAutocenter(haptic_, on ? 100 : 0); }

    bool Play(int slot, const ForceEffect& effect) override
    {
        SDL_HapticEffect data = ToHapticEffect(effect);
        Loaded& loaded = effects_[slot];
        if (loaded.id >= 0 && loaded.type != data.type)
        {
            SDL_HapticDestroyEffect(haptic_, loaded.id);
            loaded = {-1, 0, false};
        }
        if (loaded.id < 0)
            loaded = {SDL_HapticNewEffect(haptic_, &data), data.type, false};
        else if (SDL_HapticUpdateEffect(haptic_, loaded.id, &data) != 0)
            return false;
        if (loaded.id >= 0 && !loaded.runs)
            loaded.runs = SDL_HapticRunEffect(haptic_, loaded.id, 1) == 0;
        return loaded.runs;
    }

    void Stop(int slot) override
    {
        if (effects_[slot].runs)
            SDL_HapticStopEffect(haptic_, effects_[slot].id);
        effects_[slot].runs = false;
    }

private:
    struct Loaded
    {
        int id;
        Uint16 type;
        bool runs;
    };

    SDL_Haptic* haptic_;
    std::array<Loaded, GameDevice::kEffectSlots> effects_;
};

// A gamepad with rumble motors. They cannot push, so only periodic effects are played.
class RumbleOutput : public ForceOutput
{
public:
    explicit RumbleOutput(SDL_Joystick* joystick) : joystick_(joystick) {}

    void SetGain(int percent) override { gain_ = percent; }
    void SetAutoCenter(bool) override {}

    bool Play(int slot, const ForceEffect& effect) override
    {
        if (effect.periodUs == 0)
            return false;
        const Uint64 end = effect.durationUs ? SDL_GetTicks64() + ToMs(effect.durationUs) : UINT64_MAX;
        waves_[slot] = {std::abs(effect.magnitude), end};
        Update();
        return true;
    }

    void Stop(int slot) override
    {
        waves_[slot] = {};
        Update();
    }

    void Update() override
    {
        int strongest = 0;
        for (const Wave& wave : waves_)
            if (SDL_GetTicks64() < wave.end)
                strongest = std::max(strongest, wave.magnitude);
        if (strongest == 0 && !shakes_)
            return;
        // If the game hangs, the rumble stops by itself.
        constexpr Uint32 kLeaseMs = 1000;
        const Uint16 strength = Unsigned(std::min(strongest, kFullForce) * gain_ / 100);
        SDL_JoystickRumble(joystick_, strength, strength, kLeaseMs);
        shakes_ = strongest != 0;
    }

private:
    struct Wave
    {
        int magnitude = 0;
        Uint64 end = 0;
    };

    SDL_Joystick* joystick_;
    std::array<Wave, GameDevice::kEffectSlots> waves_{};
    int gain_ = 100;
    bool shakes_ = false;
};
} // namespace

SDL_HapticEffect ToHapticEffect(const ForceEffect& effect)
{
    SDL_HapticDirection direction{};
    direction.type = SDL_HAPTIC_CARTESIAN;
    direction.dir[0] = effect.direction[0];
    direction.dir[1] = effect.direction[1];
    const Uint32 length = effect.durationUs ? ToMs(effect.durationUs) : SDL_HAPTIC_INFINITY;

    SDL_HapticEffect data{};
    data.type = TypeOf(effect.kind);
    switch (data.type)
    {
    case SDL_HAPTIC_SPRING:
    case SDL_HAPTIC_DAMPER:
        data.condition.direction = direction;
        data.condition.length = length;
        FillCondition(data.condition, effect);
        break;
    case SDL_HAPTIC_CONSTANT:
        data.constant.direction = direction;
        data.constant.length = length;
        data.constant.level = Signed(effect.magnitude);
        break;
    default:
        data.periodic.direction = direction;
        data.periodic.length = length;
        data.periodic.period = ToMs(effect.periodUs);
        data.periodic.magnitude = Signed(effect.magnitude);
        data.periodic.fade_length = ToMs(effect.fadeUs);
        break;
    }
    return data;
}

std::unique_ptr<ForceOutput> ForceOutput::Open(SDL_Joystick* joystick)
{
    if (SDL_JoystickIsHaptic(joystick) == 1)
        if (SDL_Haptic* haptic = SDL_HapticOpenFromJoystick(joystick))
        {
            auto output = std::make_unique<HapticOutput>(haptic);
            if (SDL_HapticQuery(haptic) & HapticOutput::kForces)
                return output;
        }
    if (SDL_JoystickHasRumble(joystick))
        return std::make_unique<RumbleOutput>(joystick);
    return nullptr;
}
} // namespace platform
