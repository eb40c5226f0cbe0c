#include "race/stunts/stunt_game.h"
#include "race/stunts/stunt_games.h"

constinit const StuntTraits kSoccer{
    .type = STUNT_SOCCER,
    .name = "Soccer",
    .rounds = 4,
    .goalCamera = "soccer",
    .make = MakeStunt<StuntGame>,
};
