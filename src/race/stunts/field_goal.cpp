#include "race/stunts/stunt_game.h"
#include "race/stunts/stunt_games.h"

constinit const StuntTraits kFieldGoal{
    .type = STUNT_FIELDGOAL,
    .name = "FieldGoal",
    .unit = StuntUnit::MILLISECONDS,
    .total = StuntTotal::FASTEST,
    .caption = PHRASE_STUNT_TIME,
    .make = MakeStunt<StuntGame>,
};
