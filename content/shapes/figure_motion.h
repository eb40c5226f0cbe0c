#pragma once

#include "shapes/figure.h"
#include "writers/animation_writer.h"

#include <string>

// The driver's bodies and joints, as the game's script reads them.
std::string RagdollScript(const Figure& figure);

// Seated, from the wheel fully to the left to fully to the right.
AnimationSource SteeringAnimation(const Figure& figure);
