#pragma once

struct lua_State;

// Gives scripts the table `Input`: the keyboard and the game devices by their number, from 0.
void BindInputToScripts(lua_State* state);
