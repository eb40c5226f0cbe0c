#include "audio/reverb.h"

#include "audio/software_reverb.h"
#include "audio/sound_system.h"
#include "platform/room_reverb.h"

namespace SoundSystem
{
namespace
{
constexpr int kConcertHall = 8;
constexpr int kStoneCorridor = 14;

// Only one of these exists; the sound system owns it.
platform::RoomReverb* room = nullptr;
SoftwareReverb* taps = nullptr;

Surroundings surroundings;
int current = ENVIRONMENT_NONE;
int stored = ENVIRONMENT_NONE;
bool suspended = false;

int PresetFor(int kind)
{
    if (kind == ENVIRONMENT_HALL)
        return kConcertHall;
    if (kind == ENVIRONMENT_CORRIDOR)
        return kStoneCorridor;
    return suspended ? 0 : surroundings.reverbType;
}

SoftwareReverb::Set TapsFor(int kind)
{
    if (kind == ENVIRONMENT_HALL)
        return SoftwareReverb::WIDE;
    return kind == ENVIRONMENT_CORRIDOR ? SoftwareReverb::NARROW : SoftwareReverb::OFF;
}
} // namespace

void ForgetReverb()
{
    room = nullptr;
    taps = nullptr;
}

std::unique_ptr<platform::MixInsert> CreateReverb(int mixRate, bool hardware)
{
    ForgetReverb();
    current = stored = ENVIRONMENT_NONE;
    suspended = false;
    if (hardware)
    {
        auto reverb = std::make_unique<platform::RoomReverb>(mixRate);
        room = reverb.get();
        return reverb;
    }
    auto reverb = std::make_unique<SoftwareReverb>(mixRate);
    taps = reverb.get();
    return reverb;
}

void SetSurroundings(Surroundings newOnes)
{
    surroundings = std::move(newOnes);
    SetEnvironment(ENVIRONMENT_NONE);
}

const Surroundings& GetSurroundings()
{
    return surroundings;
}

void SetEnvironment(int kind)
{
    const bool fadeIn = current == ENVIRONMENT_NONE && kind != ENVIRONMENT_NONE;
    current = kind;
    if (room)
        room->SetPreset(PresetFor(kind));
    if (taps)
        taps->Choose(TapsFor(kind), fadeIn);
}

int GetEnvironment()
{
    return current;
}

void ProbeEnvironment()
{
    if (suspended)
        return;
    // Players sharing the screen are in different places, so there is no reverb for them.
    int kind = ENVIRONMENT_NONE;
    if (GetListeners().size() == 1 && surroundings.effectBelow)
        kind = surroundings.effectBelow(GetListeners()[0] + Vector3{0.0f, 1.0f, 0.0f}, 6.0f) & 3;
    if (kind != current)
        SetEnvironment(kind);
}

void SuspendEnvironment()
{
    if (suspended)
        return;
    suspended = true;
    stored = current;
    SetEnvironment(ENVIRONMENT_NONE);
}

void RestoreEnvironment()
{
    suspended = false;
    SetEnvironment(stored);
    stored = ENVIRONMENT_NONE;
}

void ResetEnvironment()
{
    stored = ENVIRONMENT_NONE;
    suspended = false;
    SetEnvironment(ENVIRONMENT_NONE);
}
} // namespace SoundSystem
