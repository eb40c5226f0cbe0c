#pragma once

#include "script/interpreter.h"

// The libraries for all scripts: base, table, string, math and debug, and the engine's own functions
// (`dofile`, `ConvertToWString` and others).
void OpenScriptLibraries(lua_State* state);
