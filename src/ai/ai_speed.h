#pragma once

#include "ai/ai_behaviour.h"

// Full throttle, unless a bend ahead is too tight for the speed.
Pedals ChoosePedals(const AIPlayer& driver);
