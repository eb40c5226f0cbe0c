#pragma once

#include "core/maths.h"

#include <functional>
#include <memory>

namespace platform
{
class MixInsert;
}

// How sounds echo in a race, depending on where the listener is. Music and sounds that bypass the reverb
// never echo.
namespace SoundSystem
{
// The acoustics of a stage. The race sets them when its track is loaded.
struct Surroundings
{
    bool hasWater = false; // its surface is at height 0
    int reverbType = 0;    // a preset of platform::RoomReverb
    // The effect map's four bits below a point, searching down to `depth`.
    std::function<int(const Vector3& point, float depth)> effectBelow;
};
void SetSurroundings(Surroundings surroundings);
const Surroundings& GetSurroundings();

// The kind of place, in the lowest two bits of the effect map.
enum Environment
{
    ENVIRONMENT_NONE = 0,
    ENVIRONMENT_HALL = 1,
    ENVIRONMENT_CORRIDOR = 2,
    ENVIRONMENT_LEVEL = 3, // the stage's own preset
};

// Once a frame in a race: picks the environment at the listener.
void ProbeEnvironment();
void SetEnvironment(int kind);
int GetEnvironment();
// Turns the reverb off while a menu is open in a race, and restores it afterwards.
void SuspendEnvironment();
void RestoreEnvironment();
// Call this when leaving a race or the menus.
void ResetEnvironment();

// Called once at start-up. `hardware` picks the mixer's room reverb, otherwise seven echoes.
std::unique_ptr<platform::MixInsert> CreateReverb(int mixRate, bool hardware);
void ForgetReverb(); // call this before destroying it; choosing an environment then has no effect
} // namespace SoundSystem
