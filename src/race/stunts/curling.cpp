#include "race/stunts/stunt_game.h"
#include "race/stunts/stunt_games.h"

constinit const StuntTraits kCurling{
    .type = STUNT_CURLING,
    .name = "Curling",
    .poor = 15.0f,
    .great = 60.0f,
    .make = MakeStunt<StuntGame>,
};
