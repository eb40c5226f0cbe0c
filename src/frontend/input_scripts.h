#pragma once

struct lua_State;

// Gives scripts the table `Input`: the keyboard and the game devices by their number, from 0.
void BindInputToScripts(lua_State* state);

// The next key is to get a new meaning: it is not for the menu.
bool IsKeyBeingBound();
