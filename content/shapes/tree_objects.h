#pragma once

#include "shapes/shade.h"
#include "shapes/tree.h"
#include "writers/track_geometry_writer.h"

// Adds the trees to a stage's geometry. Trees of a kind share their leaves, but each is lit individually.
void AddTrees(TrackGeometrySource& geometry, const std::vector<Tree>& trees, const Shade& shade,
              const Daylight& day);
