#pragma once

class ScriptState;

// What scripts get for their menus: the table `wm`, the classes of windows, the kinds of resources, and
// the functions that make menus of tables.
void BindWindowScripts(ScriptState& scripts);
