#include "hud/hud_race.h"

#include <algorithm>

const HudRacer* HudRace::Find(int index) const
{
    const auto found = std::ranges::find(racers, index, &HudRacer::index);
    return found == racers.end() ? nullptr : &*found;
}

int HudRace::CountCarsLeft(bool finishedCount) const
{
    return static_cast<int>(std::ranges::count_if(
        racers, [&](const HudRacer& racer)
        { return !racer.wrecked && !racer.isOut && (finishedCount || !racer.isFinished); }));
}
