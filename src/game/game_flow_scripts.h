#pragma once

struct lua_State;

// The functions and numbers with which the menus drive the game flow.
void BindGameFlowToScripts(lua_State* state);
