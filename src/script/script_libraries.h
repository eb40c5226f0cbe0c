#pragma once

#include "script/interpreter.h"

// What every script has: the base, table, string, math and debug libraries, and
// the engine's own functions (`dofile`, `ConvertToWString` and others).
void OpenScriptLibraries(lua_State* state);
