#pragma once

#include "core/timer.h"
#include "platform/game_device.h"

#include <array>

// The forces of one device: what the game wants, and what the device was last sent. Magnitudes, offsets and
// coefficients go up to 10000.
class ForceFeedback
{
public:
    explicit ForceFeedback(platform::GameDevice& device) : device_(device) {}

    void PlaySpring(int offset, int saturation, int coefficient);
    void PlayDamper(int coefficient);
    void PlayConstantForce(int magnitude);
    void PlayConstantForceAtAngle(int magnitude, int degrees);
    // One short jolt; jolts in quick succession add up.
    void PlayBump(int magnitude);
    void PlayEffect(int kind, int magnitude, int periodMs);

    void StopSpring() { Stop(SPRING); }
    void StopDamper() { Stop(DAMPER); }
    void StopConstantForce() { Stop(CONSTANT); }
    void StopBump();
    void StopPeriodicEffects();
    void StopAll(); // also ends a pause

    // While paused, the device has no forces. Changes made meanwhile take effect afterwards.
    void Pause();
    void Resume();
    bool IsPaused() const { return paused_; }

private:
    enum Slot
    {
        SPRING,
        DAMPER,
        LOOSE_DAMPER, // a negative damper; the spring and the normal damper are off meanwhile
        CONSTANT,
        SINE,
        SQUARE,
        WAVE,
        BUMP,
        SLOTS,
    };
    static_assert(SLOTS <= platform::GameDevice::kEffectSlots);

    struct Effect
    {
        platform::ForceEffect wanted;
        platform::ForceEffect sent;
        bool isWanted = false;
        bool isPlaying = false;
    };

    void Play(Slot slot, const platform::ForceEffect& effect);
    void Stop(Slot slot);
    bool MayPlay(Slot slot) const;
    void Update();

    platform::GameDevice& device_;
    std::array<Effect, SLOTS> effects_;
    bool paused_ = false;
    int lastBump_ = 0;
    Timer sinceBump_;
};
