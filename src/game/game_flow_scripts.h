#pragma once

class ScriptState;

// Gives the menus the functions and constants of the game flow and the levels, and everything that belongs to
// no object: options, texts, sounds, the command line.
void BindGameToScripts(ScriptState& scripts);
