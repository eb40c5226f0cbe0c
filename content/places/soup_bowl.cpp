#include "places/places.h"
#include "shapes/arena.h"

// A small round of earth between full stands.
Stage SoupBowl()
{
    return MakeArena({.folder = "data/Tracks/Arena/Arena1/A/",
                      .mounds = {{{-14, 0, 12}, 0.6435f}},
                      .pools = {{{15, 0, -13}, 8}},
                      .seed = 111});
}
