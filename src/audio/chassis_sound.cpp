#include "audio/chassis_sound.h"

#include "audio/collision_sounds.h"
#include "audio/reverb.h"
#include "audio/sound_system.h"
#include "core/format_text.h"
#include "script/script_state.h"

#include <algorithm>
#include <cmath>

namespace
{
constexpr int kMostEntries = 32, kMostWaves = 4;
// Surfaces with effects beyond their sound.
constexpr int kFlyingStones = 4, kShakesWheel = 13;

float AtLeast(float value, float least)
{
    return std::max(value, least);
}

// Calls `read` for each entry of a list, whose length is a separate global.
template <typename Read> void ForEach(ScriptState& state, const char* list, const char* count, Read read)
{
    const ScriptStackGuard guard(state);
    const ScriptValueRef entries = state.GetGlobal(list);
    const int length = entries.IsTable() ? std::min(state.GetGlobalInt(count), kMostEntries) : 0;
    for (int i = 1; i <= length; ++i)
    {
        const ScriptStackGuard entryGuard(state);
        if (const ScriptValueRef entry = ScriptValueRef::FromIndex(entries, i); entry.IsTable())
            read(entry);
    }
}
} // namespace

void ChassisSound::Load(const std::string& file)
{
    using namespace SoundSystem;
    ScriptState state;
    state.RunFile(file);
    const ScriptStackGuard guard(state);
    const float minDistance = state.GetGlobal("MinDistance").ToFloat();

    const ScriptValueRef resonance = state.GetGlobal("ChassisResonance");
    resonanceSample_ = AllocPlaced(resonance.GetFieldString("Wave"), SAMPLE_3D_LOOP, minDistance, 200);
    if (!CollisionSounds::IsStuntArena())
        waterSample_ = AllocPlaced(resonance.GetFieldString("WaterWave"), SAMPLE_3D_LOOP, minDistance, 200);
    resonanceSpeed_ = AtLeast(resonance.GetFieldFloat("MaxSpeed"), 1.0f);
    const ScriptValueRef splash = state.GetGlobal("WaterImpact");
    splashSample_ = AllocPlaced(splash.GetFieldString("Wave"), SAMPLE_3D, minDistance, 100);
    splashSpeed_ = AtLeast(splash.GetFieldFloat("MaxSpeed"), 1.0f);

    std::vector<int> knocks;
    ForEach(state, "TireImpulseSamples", "TireImpulseSampleCount",
            [&](const ScriptValueRef& entry)
            { knocks.push_back(AllocPlaced(entry.GetFieldString("Wave"), SAMPLE_3D, minDistance, 75)); });
    impulseSpeed_ = AtLeast(state.GetGlobal("ImpulseSyncSpeed").ToFloat(), 1.0f);
    impulses_.clear();
    ForEach(state, "TireImpulse", "TireImpulseCount",
            [&](const ScriptValueRef& entry)
            {
                const int knock = std::clamp(entry.GetFieldInt("SampleHandle"), 1,
                                             std::max(static_cast<int>(knocks.size()), 1));
                impulses_.push_back({.sample = knocks.empty() ? 0 : knocks[knock - 1],
                                     .hardness = entry.GetFieldFloat("Hardness"),
                                     .gain = entry.GetFieldFloat("GainMulti"),
                                     .gainRandom = entry.GetFieldFloat("GainRandom"),
                                     .pitchRandom = entry.GetFieldFloat("PitchRandom")});
            });
    rattles_.clear();
    ForEach(state, "SurfaceRattle", "SurfaceRattleCount",
            [&](const ScriptValueRef& entry)
            {
                Rattle rattle{.surface = entry.GetFieldInt("MaterialID"),
                              .interval = entry.GetFieldFloat("TimeInterval"),
                              .timeRandom = entry.GetFieldFloat("TimeRandom"),
                              .syncSpeed = AtLeast(entry.GetFieldFloat("SyncSpeed"), 0.1f),
                              .gain = entry.GetFieldFloat("Gain"),
                              .gainRandom = entry.GetFieldFloat("GainRandom"),
                              .pitchRandom = entry.GetFieldFloat("PitchRandom"),
                              .suspensionWeight = entry.GetFieldFloat("SuspensionWeight"),
                              .followsWheels = entry.GetField("DependsOnAngleSpeed").ToBool()};
                const int waves = entry.GetFieldInt("SampleCount");
                for (int i = 1; i <= waves && waves <= kMostWaves; ++i)
                    rattle.samples.push_back(
                        AllocPlaced(entry.GetFieldString(FormatText("Wave0%d", i).c_str()), SAMPLE_3D,
                                    entry.GetFieldFloat("MinDistance"), 50));
                rattles_.push_back(std::move(rattle));
            });
}

// The hum starts here, since a track without water never switches to it.
void ChassisSound::Start()
{
    run_ = {};
    hum_.Start(resonanceSample_);
    started_ = true;
}

void ChassisSound::Stop()
{
    hum_.Stop();
    started_ = false;
}

void ChassisSound::Update(const Input& input, int frameMs)
{
    if (!started_)
        return;
    const float speed = Length(input.velocity);
    CheckWater(input, speed);
    Knock(input, speed);
    Hum(input, speed, frameMs);

    const float suspension = input.suspension;
    run_.suspension = suspension > run_.suspension
                          ? suspension
                          : Lerp(run_.suspension, suspension, SharePerFrame(0.125f, frameMs));
    for (const Rattle& rattle : rattles_)
        PlayRattle(rattle, input, speed);
    run_.rattleMs += frameMs;
}

void ChassisSound::CheckWater(const Input& input, float speed)
{
    const bool inWater = SoundSystem::GetSurroundings().hasWater &&
                         (run_.inWater ? input.waterHeight <= 0.0f : input.waterHeight < 0.0f);
    if (inWater == run_.inWater)
        return;
    run_.inWater = inWater;
    if (inWater)
        PlayShot({.sample = splashSample_, .gain = speed / splashSpeed_, .position = input.position});
    hum_.Start(inWater ? waterSample_ : resonanceSample_);
}

const ChassisSound::Impulse* ChassisSound::FindImpulse(int surface) const
{
    return surface >= 1 && surface <= static_cast<int>(impulses_.size()) ? &impulses_[surface - 1] : nullptr;
}

// Unknown surfaces are soft.
float ChassisSound::GetImpulseGain(int from, int to) const
{
    const Impulse *left = FindImpulse(from), *entered = FindImpulse(to);
    if (!left && !entered)
        return 0.0f;
    const float change = (left ? left->hardness : 0.0f) - (entered ? entered->hardness : 0.0f);
    return std::fabs(change) * (entered ? entered : left)->gain;
}

void ChassisSound::Knock(const Input& input, float speed)
{
    for (int i = 0; i < kWheels; ++i)
    {
        const int now = input.surfaces[i];
        const int before = std::exchange(run_.surfaces[i], now);
        if (!input.touches[i] || before < 1 || before == now)
            continue;
        const Impulse* impulse = FindImpulse(now) ? FindImpulse(now) : FindImpulse(before);
        const float gain = GetImpulseGain(before, now) * speed / impulseSpeed_;
        if (gain <= 0.0f)
            continue;
        PlayShot({.sample = impulse->sample,
                  .gain = gain * SoundChance::Below(impulse->gainRandom),
                  .pitch = 1.0f + SoundChance::Unit() * impulse->pitchRandom,
                  .position = input.position,
                  .velocity = input.velocity});
    }
}

void ChassisSound::Hum(const Input& input, float speed, int frameMs)
{
    run_.resonance = Lerp(run_.resonance, input.resonance, SharePerFrame(1.0f / 12.0f, frameMs));
    const float gain = std::min(speed / resonanceSpeed_, 1.0f);
    hum_.SetGain(run_.inWater ? gain : 0.125f * gain * run_.resonance);
    hum_.Place(input.position, input.velocity);
}

void ChassisSound::PlayRattle(const Rattle& rattle, const Input& input, float speed)
{
    const auto wheels = std::ranges::count(input.surfaces, rattle.surface);
    if (wheels == 0 || rattle.samples.empty() || std::ranges::none_of(input.touches, std::identity()))
        return;
    const float pace = (rattle.followsWheels ? std::fabs(input.spinRate) : speed) / rattle.syncSpeed;
    const float pause =
        std::max(0.0f, 2.0f - pace) * rattle.interval * SoundChance::Around(rattle.timeRandom);
    if (static_cast<float>(run_.rattleMs) <= pause)
        return;
    run_.rattleMs = 0;

    const float gain = rattle.gain * SoundChance::Below(rattle.gainRandom) * std::min(pace, 1.0f);
    const float volume = std::clamp(0.25f * static_cast<float>(wheels) * gain *
                                        (1.0f + std::max(0.0f, rattle.suspensionWeight * run_.suspension)),
                                    0.0f, 1.0f);
    Vector3 position = input.position;
    if (rattle.surface == kFlyingStones)
        position += {4.0f * SoundChance::Unit() - 2.0f, 0.0f, 4.0f * SoundChance::Unit() - 2.0f};
    PlayShot({.sample = rattle.samples[SoundChance::Index(static_cast<int>(rattle.samples.size()))],
              .gain = volume,
              .pitch = SoundChance::Around(rattle.pitchRandom),
              .position = position,
              .velocity = input.velocity});
    if (rattle.surface == kShakesWheel)
        run_.jolt = static_cast<int>(std::lround(volume * 64.0f));
}
