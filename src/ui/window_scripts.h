#pragma once

class ScriptState;
struct lua_State;

// Gives scripts what they need for menus: the table `wm`, the window classes, the kinds of resources, and the
// functions that build menus from tables.
void BindWindowsToScripts(ScriptState& scripts);
void UnbindWindowsFromScripts(lua_State* state);

// The functions of `wm`.
void BindWindowManagerFunctions(lua_State* state);
