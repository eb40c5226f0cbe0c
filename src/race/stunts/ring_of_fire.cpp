#include "race/stunts/stunt_game.h"
#include "race/stunts/stunt_games.h"

constinit const StuntTraits kRingOfFire{
    .type = STUNT_RINGOFFIRE,
    .name = "RingOfFire",
    .total = StuntTotal::BEST,
    .make = MakeStunt<StuntGame>,
};
