#pragma once

#include "script/method.h"

// A boolean argument of career scripts. Unlike in the script language, the number 0 is false.
struct ScriptFlag
{
    bool value;
    operator bool() const { return value; }
};

template <> struct ScriptArgument<ScriptFlag>
{
    static ScriptFlag Read(lua_State* state, int slot)
    {
        if (lua_type(state, slot) == LUA_TNUMBER)
            return {lua_tonumber(state, slot) != 0.0f};
        return {lua_toboolean(state, slot) != 0};
    }
};
