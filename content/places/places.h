#pragma once

#include "shapes/stage.h"

// Each place has a file beside this one. A new place is declared here and added to the list in places.cpp;
// content/README.md lists what else it needs.
Stage PineHollow(bool isReversed = false);
Stage SoupBowl();
Stage CloudNine();
Stage SeventhHeaven();
Stage GumbootLake(bool isReversed = false);
Stage FullTilt(bool isReversed = false);
Stage FryingPan();
