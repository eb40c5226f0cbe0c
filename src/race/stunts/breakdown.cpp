#include "race/stunts/stunt_game.h"
#include "race/stunts/stunt_games.h"

constinit const StuntTraits kBreakdown{
    .type = STUNT_BREAKDOWN,
    .name = "Breakdown",
    .make = MakeStunt<StuntGame>,
};
