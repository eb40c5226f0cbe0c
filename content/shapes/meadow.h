#pragma once

#include "shapes/stage.h"

// Open land with a straight strip of road, for stunts.
Stage MakeMeadow(const std::string& folder, uint32_t seed);
