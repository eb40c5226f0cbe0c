#pragma once

#include "core/maths.h"

#include <vector>

// The sounds of what hits what, and the single shots that other parts of the game ask for.
namespace CollisionSounds
{
enum Category
{
    HOOP_SWOOSH = 8,
    DUNK_SWOOSH,
    SLAM_DUNK_SWOOSH,
    THUNDER_DUNK_SWOOSH,
    BASEBALL,
    COOL_DOWN,
    RING_PASS,
    RAGDOLL_HIT,
    CATEGORY_COUNT,
};

// Set while a stunt event's sounds are loaded; the game flow clears it with each new state.
void SetStuntArena(bool on);
bool IsStuntArena();

// Any of these samples may sound for the category.
void SetCategory(int category, std::vector<int> samples);
// Nothing for a category without samples.
void PlayCategory(int category, const Vector3& position, float gain);
} // namespace CollisionSounds
