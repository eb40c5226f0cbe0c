#include "platform/room_reverb.h"

#include <AL/efx-presets.h>

#include <algorithm>
#include <cmath>

namespace platform
{
namespace
{
using Properties = EFXEAXREVERBPROPERTIES;

constexpr Properties kPresetTable[] = {
    EFX_REVERB_PRESET_GENERIC,    EFX_REVERB_PRESET_PADDEDCELL,    EFX_REVERB_PRESET_ROOM,
    EFX_REVERB_PRESET_BATHROOM,   EFX_REVERB_PRESET_LIVINGROOM,    EFX_REVERB_PRESET_STONEROOM,
    EFX_REVERB_PRESET_AUDITORIUM, EFX_REVERB_PRESET_CONCERTHALL,   EFX_REVERB_PRESET_CAVE,
    EFX_REVERB_PRESET_ARENA,      EFX_REVERB_PRESET_HANGAR,        EFX_REVERB_PRESET_CARPETEDHALLWAY,
    EFX_REVERB_PRESET_HALLWAY,    EFX_REVERB_PRESET_STONECORRIDOR, EFX_REVERB_PRESET_ALLEY,
    EFX_REVERB_PRESET_FOREST,     EFX_REVERB_PRESET_CITY,          EFX_REVERB_PRESET_MOUNTAINS,
    EFX_REVERB_PRESET_QUARRY,     EFX_REVERB_PRESET_PLAIN,         EFX_REVERB_PRESET_PARKINGLOT,
    EFX_REVERB_PRESET_SEWERPIPE,  EFX_REVERB_PRESET_DRUGGED,       EFX_REVERB_PRESET_DIZZY,
    EFX_REVERB_PRESET_PSYCHOTIC,
};
static_assert(std::size(kPresetTable) + 1 == RoomReverb::kPresets);

// The lengths share no common rhythm, or the echoes would ring.
constexpr float kLineSeconds[] = {0.0297f, 0.0371f, 0.0411f, 0.0437f, 0.0533f, 0.0597f, 0.0671f, 0.0743f};
constexpr float kReflectionSeconds[] = {0.0f, 0.0067f, 0.0113f, 0.0171f};
constexpr float kLongestWay = 0.45f; // s; the latest early reflection and the late reverb after it

// Reverb too quiet to hear would still cost a lot of CPU time once its samples become denormal. This rounds
// them to 1/128 of a 16-bit step.
float Quantised(float sample)
{
    constexpr float kCoarse = 98304.0f;
    return sample + kCoarse - kCoarse;
}
} // namespace

RoomReverb::RoomReverb(int rate) : rate_(rate), input_(static_cast<int>(rate * kLongestWay))
{
    for (const float seconds : kLineSeconds)
        delays_.emplace_back(static_cast<int>(Frames(seconds)));
}

void RoomReverb::SetPreset(int preset)
{
    if (preset >= 0 && preset < kPresets)
        wanted_.store(preset, std::memory_order_relaxed);
}

size_t RoomReverb::Frames(float seconds) const
{
    return static_cast<size_t>(std::min(seconds, kLongestWay) * rate_);
}

// The filter y += (1 - a)(x - y) passes (1 - a)^2 / (1 + a^2 - 2 a cos w) of the power at frequency w. This
// is solved for the a that passes the given share.
float RoomReverb::DampingFor(float power, float hertz) const
{
    const float g = std::clamp(power, 1e-4f, 0.9999f);
    const float cosine = std::cos(std::min(6.2831853f * hertz / rate_, 3.1415927f));
    const float b = 1.0f - g * cosine;
    return (b - std::sqrt(b * b - (1.0f - g) * (1.0f - g))) / (1.0f - g);
}

void RoomReverb::Apply(int preset)
{
    preset_ = preset;
    if (preset == 0)
        return Silence();
    const Properties& room = kPresetTable[preset - 1];
    inputDamping_ = DampingFor(room.flGainHF * room.flGainHF, room.flHFReference);
    reflectionGain_ = room.flGain * room.flReflectionsGain / kReflections * 2.0f;
    for (int i = 0; i < kReflections; ++i)
        reflections_[i] = Frames(room.flReflectionsDelay + kReflectionSeconds[i]);
    lateDelay_ = Frames(room.flReflectionsDelay + room.flLateReverbDelay);
    lateGain_ = room.flGain * room.flLateReverbGain;

    float meanPower = 0.0f;
    for (int i = 0; i < kLines; ++i)
    {
        // After the decay time a thousandth is left, however many times the sound has gone round.
        const float seconds = kLineSeconds[i] * (0.4f + 0.6f * room.flDensity);
        const float left = std::pow(0.001f, seconds / room.flDecayTime);
        const float highLeft = std::pow(0.001f, seconds / (room.flDecayTime * room.flDecayHFRatio));
        lines_[i].length = std::max<size_t>(Frames(seconds), 1);
        lines_[i].feedback = left;
        lines_[i].damping = DampingFor(highLeft * highLeft / (left * left), room.flHFReference);
        meanPower += left * left / kLines;
    }
    // A long decay accumulates more sound, so less is fed in: all rooms end up as loud as their gain says.
    lineInput_ = std::sqrt((1.0f - meanPower) / kLines);
}

// Otherwise old sound would return with the room, perhaps minutes later.
void RoomReverb::Silence()
{
    input_.Clear();
    inputFiltered_ = 0.0f;
    for (DelayLine& delay : delays_)
        delay.Clear();
    for (Line& line : lines_)
        line.filtered = 0.0f;
}

void RoomReverb::Process(MixPlane& left, MixPlane& right)
{
    const int wanted = wanted_.load(std::memory_order_relaxed);
    if (wanted != preset_ && volume_ == 0.0f)
        Apply(wanted);
    if (preset_ == 0)
        return;
    const float volumeStep = ((wanted == preset_ ? 1.0f : 0.0f) - volume_) / kMixBlock;
    for (int i = 0; i < kMixBlock; ++i)
    {
        const float dry = 0.5f * (left[i] + right[i]);
        inputFiltered_ = Quantised(dry + inputDamping_ * (inputFiltered_ - dry));
        input_.Push(volume_ * inputFiltered_);

        float sides[2] = {};
        for (int r = 0; r < kReflections; ++r)
            sides[r % 2] += reflectionGain_ * input_.Read(reflections_[r]);

        // Each line is fed its own output minus a quarter of the sum of all: a Householder reflection, which
        // neither adds nor loses power and spreads every echo over all lines.
        float ends[kLines], sum = 0.0f;
        for (int k = 0; k < kLines; ++k)
        {
            Line& line = lines_[k];
            const float end = delays_[k].Read(line.length - 1);
            line.filtered = Quantised(end + line.damping * (line.filtered - end));
            ends[k] = line.filtered * line.feedback;
            sum += ends[k];
            sides[k % 2] += lateGain_ * ends[k];
        }
        const float in = lineInput_ * input_.Read(lateDelay_);
        for (int k = 0; k < kLines; ++k)
            delays_[k].Push(in + ends[k] - sum * (2.0f / kLines));

        volume_ += volumeStep;
        left[i] += volume_ * sides[0];
        right[i] += volume_ * sides[1];
    }
}
} // namespace platform
