#pragma once

#include "shapes/stage.h"
#include "writers/track_ai_writer.h"

// The road of a circuit as laps and the computer's drivers see it.
TrackAISource RoadModel(const Stage& stage);
