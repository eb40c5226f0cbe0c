#pragma once

#include "core/maths.h"

#include <string>

class ScriptValueRef;

// Lists of numbers that a panel must have; without them the program ends and names both.
Vector2 ReadPanelPair(const ScriptValueRef& table, const std::string& panel, const char* key);
Vector3 ReadPanelTriple(const ScriptValueRef& table, const std::string& panel, const char* key);
