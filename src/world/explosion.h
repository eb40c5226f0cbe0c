#pragma once

#include "core/maths.h"

#include <functional>

// Hears of every explosion on the track: where it is, and how strong.
inline std::function<void(const Vector3& position, float strength)> ExplosionListener;
