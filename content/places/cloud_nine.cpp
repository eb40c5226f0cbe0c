#include "places/places.h"
#include "shapes/meadow.h"

// A strip of road on open land, long enough to take off.
Stage CloudNine()
{
    return MakeMeadow("data/Tracks/Stunt/Stunt1/A/", 121);
}
