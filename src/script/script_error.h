#pragma once

#include "script/interpreter.h"

#include <string>

// The message handler of every protected call that the game makes: ends the
// program with "Runtime error", the place, the local values and the call stack.
int ScriptErrorHandler(lua_State* state);

// For errors outside any protected call.
int ScriptPanic(lua_State* state);

// "file:line text", then the local values and the call stack, for the error value on top.
std::string DescribeScriptError(lua_State* state);
