#include "race/race_sounds.h"

#include "audio/collision_sounds.h"
#include "audio/reverb.h"
#include "audio/sound_system.h"
#include "world/track.h"

RaceSounds::RaceSounds(bool isStunt)
{
    CollisionSounds::Load(isStunt);
}

RaceSounds::~RaceSounds()
{
    CollisionSounds::Free();
    SoundSystem::SetSurroundings({});
    SoundSystem::FreeSampleBank();
}

void RaceSounds::LoadSamples(const Track& track)
{
    SoundSystem::LoadSampleBank();
    SoundSystem::SetSurroundings({.hasWater = track.hasWater,
                                  .reverbType = track.defaultEAX,
                                  .effectBelow = [&track](const Vector3& point, float depth)
                                  { return track.effectMap.Sample(point, depth); }});
}
