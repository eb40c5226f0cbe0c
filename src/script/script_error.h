#pragma once

#include "script/interpreter.h"

#include <string>

// Calls the function below its arguments, like `lua_call`. An error ends the program
// with "Runtime error", the place, the local values and the call stack.
void CallScript(lua_State* state, int arguments, int results);

// Errors outside of any script, as when a loader looks into a table that is not there, are told with
// the last files that the interpreter read.
void RememberScriptFile(lua_State* state, const std::string& path);

// The same end for errors outside any protected call.
int ScriptPanic(lua_State* state);
