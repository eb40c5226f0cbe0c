#pragma once

#include "shapes/sweep.h"

// The land around a track: it lies a little below the verges, so that no gap shows, and
// rises towards the horizon. Side is that of the whole square.
void AddLand(Mesh& mesh, const Course& course, float corridor, float side, uint32_t seed);

// Pines in groups, none nearer to the track's middle than `clear`.
void AddPines(Mesh& mesh, const Course& course, float clear, float side, uint32_t seed);

// An upright box of one ground, its length along the station's direction.
void AddBox(Mesh& mesh, Ground ground, const Station& station, Vector2 left, Vector2 right, float length);

// The arch over the line, with room for everybody.
void AddFinishArch(Mesh& mesh, const Station& line, float halfWidth);
