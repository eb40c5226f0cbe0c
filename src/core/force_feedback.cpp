/*
 * Keeps what the game wants apart from what the device plays, and brings the two together. Most
 * Play and Stop methods record a wish in effects_ and call Update, which sends just the
 * differences, so repeating an equal effect costs nothing. Bumps bypass this and go straight to
 * the device, because each has to restart.
 */
#include "core/force_feedback.h"

#include <algorithm>
#include <cmath>
#include <numbers>

using platform::ForceEffect;

namespace
{
constexpr int kFullForce = 10000;
constexpr uint32_t kBumpMs = 150;
constexpr int kLongestPeriodMs = 150;

// The first axis is the steering; the second only keeps a joystick from falling over.
ForceEffect MakeCondition(ForceEffect::Kind kind, int offset, int saturation, int coefficient)
{
    ForceEffect effect;
    effect.kind = kind;
    effect.direction = {1, kind == ForceEffect::Kind::Spring ? 1 : 0};
    effect.conditions[0] = {offset, coefficient, saturation, 0};
    effect.conditions[1] = {0, 8000, 8000, 500};
    return effect;
}

ForceEffect MakeWave(ForceEffect::Kind kind, int magnitude, uint32_t periodUs)
{
    ForceEffect effect;
    effect.kind = kind;
    effect.magnitude = magnitude;
    effect.periodUs = periodUs;
    return effect;
}
} // namespace

void ForceFeedback::PlaySpring(int offset, int saturation, int coefficient)
{
    // While the loose damper is wanted, a new spring is dropped, not stored. One that was wanted
    // before only rests, and Update starts it again afterwards.
    if (!effects_[LOOSE_DAMPER].isWanted)
        Play(SPRING, MakeCondition(ForceEffect::Kind::Spring, offset, saturation, coefficient));
}

void ForceFeedback::PlayDamper(int coefficient)
{
    if (!effects_[LOOSE_DAMPER].isWanted)
        Play(DAMPER, MakeCondition(ForceEffect::Kind::Damper, 0, kFullForce, coefficient));
}

void ForceFeedback::PlayConstantForce(int magnitude)
{
    ForceEffect effect;
    effect.magnitude = magnitude;
    Play(CONSTANT, effect);
}

void ForceFeedback::PlayConstantForceAtAngle(int magnitude, int degrees)
{
    // The share that acts on the steering: with magnitude 10000, 90 degrees gives 10000, 30 gives
    // 5000 and 270 gives -10000.
    const double sine = std::sin(degrees % 360 * std::numbers::pi / 180.0);
    PlayConstantForce(static_cast<int>(std::lround(magnitude * sine)));
}

void ForceFeedback::PlayBump(int magnitude)
{
    sinceBump_.Tick();
    // Bumps in quick succession add up: 4000 and then 3000 within 150 ms give 7000, and another
    // 5000 is cut to 10000. After a longer gap the sum starts afresh.
    lastBump_ = std::min(magnitude + (sinceBump_.LastMs() < kBumpMs ? lastBump_ : 0), kFullForce);

    // The period is half the duration, so a bump is two waves of 75 ms.
    ForceEffect bump = MakeWave(ForceEffect::Kind::Square, lastBump_, kBumpMs * 1000 / 2);
    bump.durationUs = kBumpMs * 1000;
    bump.fadeUs = 19999;
    StopBump(); // so that it restarts
    effects_[BUMP].isPlaying = device_.PlayEffect(BUMP, bump);
}

void ForceFeedback::StopBump()
{
    if (effects_[BUMP].isPlaying)
        device_.StopEffect(BUMP);
    effects_[BUMP].isPlaying = false;
}

void ForceFeedback::PlayEffect(int kind, int magnitude, int periodMs)
{
    constexpr ForceEffect::Kind waves[] = {ForceEffect::Kind::Sine, ForceEffect::Kind::Square,
                                           ForceEffect::Kind::Triangle, ForceEffect::Kind::SawtoothUp,
                                           ForceEffect::Kind::SawtoothDown};
    // Keeps kind within waves below; a bad kind leaves the present effect running.
    if (kind < 0 || kind > 7)
        return;
    // One of these four plays at a time. Update is left to the Play call below, so asking for the
    // same effect again does not interrupt it.
    for (const Slot slot : {LOOSE_DAMPER, SINE, SQUARE, WAVE})
        effects_[slot].isWanted = false;

    if (kind == 5)
        Play(SINE, MakeWave(ForceEffect::Kind::Sine, magnitude, 65000));
    else if (kind == 6)
        Play(SQUARE, MakeWave(ForceEffect::Kind::Square, magnitude, 100000));
    else if (kind == 7)
        Play(LOOSE_DAMPER, MakeCondition(ForceEffect::Kind::Damper, 0, kFullForce, -magnitude));
    else
        Play(WAVE, MakeWave(waves[kind], magnitude, std::clamp(periodMs, 1, kLongestPeriodMs) * 1000));
}

void ForceFeedback::StopPeriodicEffects()
{
    for (const Slot slot : {LOOSE_DAMPER, SINE, SQUARE, WAVE})
        effects_[slot].isWanted = false;
    Update();
}

// Forgets the effects, so a later Resume does not bring them back. The bump is stopped on its own
// because Update does not handle its slot.
void ForceFeedback::StopAll()
{
    for (Effect& effect : effects_)
        effect.isWanted = false;
    paused_ = false;
    StopBump();
    Update();
}

void ForceFeedback::Pause()
{
    // The wishes stay, and effects requested during the pause are stored too; Resume starts them.
    // A bump is not remembered.
    paused_ = true;
    StopBump();
    Update();
}

void ForceFeedback::Resume()
{
    paused_ = false;
    Update();
}

void ForceFeedback::Play(Slot slot, const ForceEffect& effect)
{
    effects_[slot].wanted = effect;
    effects_[slot].isWanted = true;
    Update();
}

void ForceFeedback::Stop(Slot slot)
{
    effects_[slot].isWanted = false;
    Update();
}

// The spring and the damper give way to the loose damper without losing their wish.
bool ForceFeedback::MayPlay(Slot slot) const
{
    const bool rests = (slot == SPRING || slot == DAMPER) && effects_[LOOSE_DAMPER].isWanted;
    return effects_[slot].isWanted && !paused_ && !rests;
}

void ForceFeedback::Update()
{
    // BUMP ends the loop, so the slots handled here must come before it. The slot number is also
    // the device's number for the effect.
    for (int i = 0; i < BUMP; ++i)
    {
        Effect& effect = effects_[i];
        if (!MayPlay(static_cast<Slot>(i)))
        {
            if (effect.isPlaying)
                device_.StopEffect(i);
            effect.isPlaying = false;
        }
        else if (!effect.isPlaying || effect.sent != effect.wanted)
        {
            // If the device refuses, this tries again with the next change.
            if (device_.PlayEffect(i, effect.wanted))
            {
                effect.isPlaying = true;
                // Set only on success, so a refused change still differs from wanted at the next
                // Update.
                effect.sent = effect.wanted;
            }
        }
    }
}
