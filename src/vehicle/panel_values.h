#pragma once

#include "core/maths.h"

#include <string>

class ScriptValueRef;

// Number lists that a panel must have. A missing one is a fatal error that names both.
Vector2 ReadPanelPair(const ScriptValueRef& table, const std::string& panel, const char* key);
Vector3 ReadPanelTriple(const ScriptValueRef& table, const std::string& panel, const char* key);
