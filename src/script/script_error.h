#pragma once

#include "script/interpreter.h"

#include <string>

// Calls the function below its arguments, like `lua_call`. An error ends the program
// with "Runtime error", the place, the local values and the call stack.
void CallScript(lua_State* state, int arguments, int results);

// The same end for errors outside any protected call.
int ScriptPanic(lua_State* state);
