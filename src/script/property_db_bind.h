#pragma once

#include "script/interpreter.h"

// The loaded property database as the script global `db`: tables and properties
// are its fields, `db.Data.Physics.Road.Grip`.
class PropertyDbBind
{
public:
    // Publishes nothing while no database is loaded.
    static void ScriptInit(lua_State* state);
};
