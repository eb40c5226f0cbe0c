#pragma once

#include "script/method.h"

#include <algorithm>
#include <cstdint>
#include <optional>

// {red, green, blue, alpha} from 0 to 255; empty unless the script passed a table.
struct ScriptColour
{
    std::optional<uint32_t> argb;
};

template <> struct ScriptResult<ScriptColour>
{
    static int Push(lua_State* state, const ScriptColour& colour)
    {
        lua_createtable(state, 4, 0);
        int index = 0;
        for (const int shift : {16, 8, 0, 24})
        {
            lua_pushinteger(state, colour.argb.value_or(0) >> shift & 255);
            lua_rawseti(state, -2, ++index);
        }
        return 1;
    }
};

template <> struct ScriptArgument<ScriptColour>
{
    static ScriptColour Read(lua_State* state, int slot)
    {
        const ScriptValueRef table(state, slot);
        if (!table.IsTable())
            return {};
        const auto channel = [&](int index)
        {
            const ScriptStackGuard guard(state);
            return static_cast<uint32_t>(std::clamp(ScriptValueRef::FromIndex(table, index).ToInt(), 0, 255));
        };
        return {channel(4) << 24 | channel(1) << 16 | channel(2) << 8 | channel(3)};
    }
};
