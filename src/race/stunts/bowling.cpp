#include "race/stunts/stunt_game.h"
#include "race/stunts/stunt_games.h"

constinit const StuntTraits kBowling{
    .type = STUNT_BOWLING,
    .name = "Bowling",
    .rounds = 5,
    .unit = StuntUnit::PINS,
    .goalCamera = "bowling",
    .make = MakeStunt<StuntGame>,
};
