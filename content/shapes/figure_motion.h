#pragma once

#include "shapes/figure.h"
#include "writers/animation_writer.h"

#include <string>

// The ragdoll's bodies and joints, as the script that the game reads.
std::string RagdollScript(const Figure& figure);

// Seated, while the wheel turns from full left lock to full right lock.
AnimationSource SteeringAnimation(const Figure& figure);
