#pragma once

#include "core/maths.h"

#include <functional>

// Called for every explosion on the track.
inline std::function<void(const Vector3& position, float strength)> ExplosionListener;
