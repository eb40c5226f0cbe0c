#pragma once

#include "writers/collision_mesh_writer.h"

#include <functional>

// Squares of two triangles each, `side` of them along x and z, centred on the origin; flat without a height.
CollisionMeshSource GroundOfSquares(int side, float squareSize,
                                    const std::function<float(float x, float z)>& height = nullptr);
