#pragma once

#include "script/interpreter.h"

// The table `math`: like the interpreter's own, except that `random` draws from
// the generator that the whole game shares, which scripts cannot seed.
void OpenMathLibrary(lua_State* state);
