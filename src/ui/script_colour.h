#pragma once

#include "script/method.h"

#include <algorithm>
#include <cstdint>
#include <optional>

// {red, green, blue, alpha} from 0 to 255; nothing when the script wrote no table.
struct ScriptColour
{
    std::optional<uint32_t> argb;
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
