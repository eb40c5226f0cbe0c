#include "race/stunts/stunt_game.h"
#include "race/stunts/stunt_games.h"

constinit const StuntTraits kRoyalFlush{
    .type = STUNT_STUMPJACK,
    .name = "RoyalFlush",
    .rounds = 5,
    .unit = StuntUnit::CARDS,
    .make = MakeStunt<StuntGame>,
};
