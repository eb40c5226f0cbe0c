#include "race/stunts/stunt_game.h"
#include "race/stunts/stunt_games.h"

constinit const StuntTraits kDarts{
    .type = STUNT_DARTS,
    .name = "Darts",
    .rounds = 6,
    .caption = PHRASE_STUNT_AIM_AT,
    .great = 1000.0f,
    .make = MakeStunt<StuntGame>,
};
