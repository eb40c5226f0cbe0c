#include "race/stunts/stunt_game.h"
#include "race/stunts/stunt_games.h"

constinit const StuntTraits kBasketball{
    .type = STUNT_BASKETBALL,
    .name = "Basketball",
    .rounds = 5,
    .goalCamera = "basketBall",
    .make = MakeStunt<StuntGame>,
};
