#pragma once

// How menus read the player's keys, from the keyboard and all game devices. Actions are CONTROLLER_BUTTON_
// numbers. A held arrow repeats, first after 0.3 s and then five times a second.
bool IsMenuKeyPressed(int action);
// The same, and plays that menu sound.
bool IsMenuKeyPressed(int action, int sound);

// -1, 0 or 1; `back` wins when both are pressed.
int GetMenuStep(int back, int forward);
// The same, with the sound for a move.
int MoveInMenu(int back, int forward);
