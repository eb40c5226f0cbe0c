#pragma once

#include "script/interpreter.h"

// The interpreter's table `math`, except that `random` uses the generator shared by the whole game, which
// scripts cannot seed.
void OpenMathLibrary(lua_State* state);
