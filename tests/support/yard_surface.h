#pragma once

#include "physics/physics_surface.h"

// A flat yard that everything collides with.
inline constexpr PhysicsSurface kYardSurface{
    .friction = 0.7f, .bodyFriction = 0.6f, .stiffness = 0.3f, .collisionMask = 7, .collisionSound = 1};
