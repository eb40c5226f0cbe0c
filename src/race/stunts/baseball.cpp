#include "race/stunts/stunt_game.h"
#include "race/stunts/stunt_games.h"

constinit const StuntTraits kBaseball{
    .type = STUNT_BASEBALL,
    .name = "Baseball",
    .total = StuntTotal::BEST,
    .make = MakeStunt<StuntGame>,
};
