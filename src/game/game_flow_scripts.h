#pragma once

class ScriptState;

// The functions and numbers with which the menus drive the game flow, the levels, and what
// belongs to no object: options, texts, sounds, the command line.
void BindGameToScripts(ScriptState& scripts);
