#pragma once

#include "core/maths.h"

#include <functional>
#include <memory>

namespace platform
{
class MixInsert;
}

// How a race's sounds echo, by where the listener is. Music and what is played past the
// reverb never do.
namespace SoundSystem
{
// What the stage does to sounds. The race sets it when its track is loaded.
struct Surroundings
{
    bool hasWater = false; // its surface has the height 0
    int reverbType = 0;    // a preset of platform::RoomReverb
    // The effect map's four bits below a point, at most so far down.
    std::function<int(const Vector3& point, float depth)> effectBelow;
};
void SetSurroundings(Surroundings surroundings);
const Surroundings& GetSurroundings();

// The kind of place that the effect map's lowest two bits name.
enum Environment
{
    ENVIRONMENT_NONE = 0,
    ENVIRONMENT_HALL = 1,
    ENVIRONMENT_CORRIDOR = 2,
    ENVIRONMENT_LEVEL = 3, // the stage's own
};

// Once a frame in a race: chooses the environment below the listener.
void ProbeEnvironment();
void SetEnvironment(int kind);
int GetEnvironment();
// No reverb while a menu is open in the race; restoring finds what was there before.
void SuspendEnvironment();
void RestoreEnvironment();
// When the game leaves a race or the menus.
void ResetEnvironment();

// For the whole run: the mixer's room with `hardware`, else seven echoes.
std::unique_ptr<platform::MixInsert> CreateReverb(int mixRate, bool hardware);
void ForgetReverb(); // before it goes: places may still be chosen, and change nothing
} // namespace SoundSystem
