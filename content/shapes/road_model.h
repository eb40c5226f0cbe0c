#pragma once

#include "shapes/stage.h"
#include "writers/track_ai_writer.h"

// A circuit's road as used for lap counting and by computer drivers.
TrackAISource RoadModel(const Stage& stage);
