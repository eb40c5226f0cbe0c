#include "audio/arena_sounds.h"

namespace ArenaSounds
{
Crowd& GetCrowd()
{
    static Crowd crowd;
    return crowd;
}

void SetCrowdState(CrowdState state, bool announce)
{
    Crowd& crowd = GetCrowd();
    if (!crowd.loaded)
        return;
    crowd.state = state;
    crowd.stateMs = 0;
    if (announce)
        crowd.announced = false;
}

void StopAll()
{
    Crowd& crowd = GetCrowd();
    crowd.state = CROWD_IDLE;
    crowd.stateMs = 0;
}
} // namespace ArenaSounds
