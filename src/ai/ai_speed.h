#pragma once

#include "ai/ai_behaviour.h"

// Full throttle, unless a corner ahead is too tight for the current speed.
Pedals ChoosePedals(const AIPlayer& driver);
