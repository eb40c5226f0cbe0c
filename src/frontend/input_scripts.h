#pragma once

struct lua_State;

// Gives scripts the table `Input`: the keyboard and game devices, numbered from 0.
void BindInputToScripts(lua_State* state);

// The player is choosing a new key for an action, so menus must ignore it.
bool IsKeyBeingBound();
