#pragma once

#include "script/interpreter.h"

// The property database as the script global `db`. Tables and properties are its fields:
// `db.Data.Physics.Road.Grip`.
class PropertyDbBind
{
public:
    // Does nothing while no database is loaded.
    static void ScriptInit(lua_State* state);
};
