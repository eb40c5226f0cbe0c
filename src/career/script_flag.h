#pragma once

#include "script/method.h"

// A yes or no that career scripts hand over: nil is no, and so is the number 0,
// but no other number.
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
