#pragma once

#include "script/interpreter.h"

#include <string>

// Calls the function below its arguments, like `lua_call`. An error ends the program with "Runtime error",
// its location, the local variables and the call stack.
void CallScript(lua_State* state, int arguments, int results);

// The last files read by the interpreter, for errors outside any script: a loader may look into a table that
// does not exist, or find an invalid value.
void RememberScriptFile(lua_State* state, const std::string& path);
std::string ScriptFilesRead(lua_State* state); // "" if there are none

// Ends the program in the same way for errors outside any protected call.
int ScriptPanic(lua_State* state);
