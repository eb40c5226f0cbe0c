#pragma once

#include "shapes/stage.h"

// Each place of the game has a file of its own beside this one. A new one is named here and in the list
// of places.cpp; content/README.md tells what else it needs.
Stage PineHollow(bool isReversed = false);
Stage SoupBowl();
Stage CloudNine();
Stage SeventhHeaven();
Stage GumbootLake(bool isReversed = false);
Stage FullTilt(bool isReversed = false);
Stage FryingPan();
