#include "audio/surface_sound.h"

#include "core/fatal_error.h"
#include "script/script_state.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace
{
constexpr float kLeastLoad = 0.01f, kMostLoad = 4500.0f; // N
constexpr float kMostSlip = 12.0f;                       // m/s

// 0 at the start of the range, 1 at its end
float Along(const Vector2& range, float x)
{
    if (x <= range.x)
        return 0.0f;
    return x >= range.y ? 1.0f : (x - range.x) / (range.y - range.x);
}

Vector2 ReadFader(const ScriptValueRef& fader)
{
    return {fader.GetFieldFloat("FadeStart"), fader.GetFieldFloat("FadeEnd")};
}
} // namespace

void SurfaceSound::Load(const std::string& file)
{
    ScriptState state;
    state.RunFile(file);
    const ScriptStackGuard guard(state);
    const auto number = [&state](const char* name) { return state.GetGlobal(name).ToFloat(); };
    nominalSpeed_ = std::max(number("NominalPitch"), 0.1f);
    pitchScale_ = number("PitchScale");
    minPitch_ = number("MinPitch");
    maxPitch_ = std::max(number("MaxPitch"), minPitch_);

    const int count = std::clamp(state.GetGlobalInt("SurfaceCount"), 0, kMostSurfaces);
    const ScriptValueRef samples = state.GetGlobal("Samples");
    std::vector<std::string> names;
    surfaces_.clear();
    for (int i = 1; i <= count; ++i)
    {
        const ScriptStackGuard entryGuard(state);
        const ScriptValueRef entry = ScriptValueRef::FromIndex(samples, i);
        if (!entry.IsTable())
            FatalError("%s: expected %d tables in Samples, not %d", file.c_str(), count, i - 1);
        const ScriptValueRef slide = entry.GetField("SlideXFader");
        surfaces_.push_back({.smooth = std::clamp(entry.GetFieldFloat("Smooth"), 0.0f, 1.0f),
                             .resonance = entry.GetFieldFloat("ChassisResonanceVolume"),
                             .volumeFade = ReadFader(entry.GetField("VolumeFader")),
                             .slideFade = ReadFader(slide),
                             .rollGain = slide.GetFieldFloat("GainRoll"),
                             .slideGain = slide.GetFieldFloat("GainSlide")});
        names.push_back(entry.GetFieldString("Roll"));
        names.push_back(entry.GetFieldString("Slide"));
    }
    loops_.LoadSamples(names, number("MinDistance"));
}

void SurfaceSound::Start()
{
    smoothed_ = {};
    pitch_ = 1.0f;
    loops_.Start();
}

float SurfaceSound::GetResonance(int surface) const
{
    return surface >= 1 && surface <= static_cast<int>(surfaces_.size()) ? surfaces_[surface - 1].resonance
                                                                         : 0.0f;
}

void SurfaceSound::Update(const std::array<Wheel, kWheels>& wheels, int frameMs)
{
    if (!loops_.IsStarted())
        return;
    std::array<Motion, kMostSurfaces> motions{};
    float total = 0.0f;
    for (int i = 0; i < kWheels; ++i)
    {
        const Wheel& wheel = wheels[i];
        const float load = std::clamp(wheel.load, 0.0f, kMostLoad);
        if (load <= kLeastLoad || wheel.surface < 1 || wheel.surface > static_cast<int>(surfaces_.size()))
            continue;
        total += load;
        // Sliding rear wheels are louder than front ones.
        const float slip = std::clamp(wheel.slip, -kMostSlip, kMostSlip) * (i >= 2 ? 4.0f : 1.0f);
        const float lateral = wheel.lateralSlip;
        const float along = slip >= 0.0f ? 0.3f * slip : wheel.rollingSpeed > 0 ? slip : 0.1f * lateral;
        Motion& motion = motions[wheel.surface - 1];
        motion.slide += load * std::hypot(along, lateral);
        motion.roll += load * std::hypot(std::max(std::fabs(wheel.rollingSpeed), std::fabs(slip)), lateral);
        motion.share += load;
    }
    for (int i = 0; i < static_cast<int>(surfaces_.size()); ++i)
    {
        Motion& motion = motions[i];
        if (motion.share > kLeastLoad)
            motion = {motion.slide / motion.share, motion.roll / motion.share, motion.share / total};
        Mix(i, motion, frameMs);
    }
    UpdatePitch();
    for (int i = 0; i < 2 * static_cast<int>(surfaces_.size()); ++i)
        loops_.SetTarget(i, targets_[i], pitch_);
    loops_.position = position;
    loops_.velocity = velocity;
    loops_.volume = volume;
    loops_.Update(frameMs);
}

void SurfaceSound::Mix(int index, const Motion& motion, int frameMs)
{
    const Surface& surface = surfaces_[index];
    Motion& now = smoothed_[index];
    const float share = SharePerFrame(surface.smooth, frameMs);
    now = {Lerp(now.slide, motion.slide, share), Lerp(now.roll, motion.roll, share),
           Lerp(now.share, motion.share, share)};

    const float level = std::clamp(now.share * Along(surface.volumeFade, now.roll), 0.0f, 1.0f);
    const float rolls =
        0.5f + 0.5f * std::cos(std::numbers::pi_v<float> * Along(surface.slideFade, now.slide));
    targets_[2 * index] = surface.rollGain * rolls * level;
    targets_[2 * index + 1] = surface.slideGain * (1.0f - rolls) * level;
}

// Surfaces count by the load on them, so a single wheel on the kerb has little effect.
void SurfaceSound::UpdatePitch()
{
    float shares = 0.0f, speed = 0.0f;
    for (const Motion& motion : smoothed_)
    {
        shares += motion.share;
        speed += motion.share * motion.roll;
    }
    if (shares > 0.01f)
        pitch_ =
            std::clamp(1.0f + pitchScale_ * (speed / shares / nominalSpeed_ - 1.0f), minPitch_, maxPitch_);
}
