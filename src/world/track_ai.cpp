#include "world/track_ai.h"

#include "core/use_counted.h"

namespace
{
UseCounted<TrackAI> trackAI;
}

void AcquireTrackAI()
{
    trackAI.Acquire();
}

void ReleaseTrackAI()
{
    trackAI.Release();
}
