#pragma once

class ScriptState;
struct lua_State;

// What scripts get for their menus: the table `wm`, the classes of windows, the kinds of resources, and
// the functions that make menus of tables.
void BindWindowsToScripts(ScriptState& scripts);
void UnbindWindowsFromScripts(lua_State* state);

// The functions of `wm`.
void BindWindowManagerFunctions(lua_State* state);
