#include "places/places.h"
#include "shapes/arena.h"

// A small round of earth between full stands.
Stage SoupBowl()
{
    return MakeArena({.folder = "data/Tracks/Arena/Arena1/A/", .seed = 111});
}
