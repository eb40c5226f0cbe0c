#include "places/places.h"

const std::vector<Stage>& Stages()
{
    static const std::vector<Stage> stages = {
        PineHollow(), SoupBowl(),       CloudNine(),       GumbootLake(),  FullTilt(),
        FryingPan(),  PineHollow(true), GumbootLake(true), FullTilt(true), SeventhHeaven()};
    return stages;
}
