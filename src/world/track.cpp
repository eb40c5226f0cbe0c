#include "world/track.h"

#include "world/dynamic_object_set.h"

namespace
{
Track* currentTrack = nullptr;
} // namespace

Track* GetCurrentTrack()
{
    return currentTrack;
}

Track::Track(TrackPaths paths) : TrackLook(std::move(paths))
{
    // Already those that load it ask for it.
    currentTrack = this;
}

Track::~Track()
{
    if (currentTrack == this)
        currentTrack = nullptr;
}
