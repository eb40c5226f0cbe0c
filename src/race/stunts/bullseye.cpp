#include "race/stunts/stunt_game.h"
#include "race/stunts/stunt_games.h"

constinit const StuntTraits kBullseye{
    .type = STUNT_BULLSEYE,
    .name = "Bullseye",
    .make = MakeStunt<StuntGame>,
};
