#pragma once

#include "script/interpreter.h"

#include <string>

// Calls the function below its arguments, like `lua_call`. An error ends the program
// with "Runtime error", the place, the local values and the call stack.
void CallScript(lua_State* state, int arguments, int results);

// The last files that the interpreter read, for errors outside of any script: a loader looks into a
// table that is not there, or finds a wrong value.
void RememberScriptFile(lua_State* state, const std::string& path);
std::string ScriptFilesRead(lua_State* state); // "" without any

// The same end for errors outside any protected call.
int ScriptPanic(lua_State* state);
