#include "race/stunts/stunt_game.h"
#include "race/stunts/stunt_games.h"

constinit const StuntTraits kSkiJump{
    .type = STUNT_SKIJUMP,
    .name = "SkiJump",
    .rounds = 2,
    .unit = StuntUnit::METRES,
    .caption = PHRASE_STUNT_LENGTH,
    .poor = 150.0f,
    .great = 250.0f,
    .make = MakeStunt<StuntGame>,
};
