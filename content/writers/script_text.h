#pragma once

#include "core/maths.h"

#include <string>

// "{ 1.000, 2.500, -3.000 }", for scripts that contain data.
std::string ScriptText(const Vector3& v);
