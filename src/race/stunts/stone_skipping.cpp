#include "race/stunts/stunt_game.h"
#include "race/stunts/stunt_games.h"

constinit const StuntTraits kStoneSkipping{
    .type = STUNT_STONESKIPPING,
    .name = "StoneSkipping",
    .make = MakeStunt<StuntGame>,
};
