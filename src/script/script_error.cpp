#include "script/script_error.h"

#include "core/fatal_error.h"
#include "script/script_state.h"

namespace
{
const char filesKey = 0; // its address is their key in the registry

// Finds the innermost script function. C functions above it have no line numbers.
bool FindScriptLevel(lua_State* state, lua_Debug& info)
{
    for (int level = 0; lua_getstack(state, level, &info); ++level)
    {
        lua_getinfo(state, "Sl", &info);
        if (info.currentline > 0)
            return true;
    }
    return false;
}

std::string ValueText(lua_State* state, int slot)
{
    switch (lua_type(state, slot))
    {
    case LUA_TNIL:
        return "nil";
    case LUA_TBOOLEAN:
        return lua_toboolean(state, slot) ? "true" : "false";
    case LUA_TNUMBER:
        return std::to_string(lua_tonumber(state, slot));
    case LUA_TSTRING:
        return std::string("\"") + lua_tostring(state, slot) + "\"";
    default:
        return luaL_typename(state, slot);
    }
}

std::string LocalValues(lua_State* state, const lua_Debug& level)
{
    std::string text = "\n\nlocal values:\n";
    for (int i = 1; const char* name = lua_getlocal(state, &level, i); ++i)
    {
        text += std::string(name) + "=" + ValueText(state, -1) + ",  ";
        lua_pop(state, 1);
    }
    return text;
}

std::string FunctionText(const lua_Debug& info)
{
    const std::string what = info.what;
    if (*info.namewhat)
        return std::string(info.namewhat) + " function " + info.name;
    if (what == "main")
        return "main chunk";
    if (what == "C")
        return "C function";
    if (what == "tail")
        return "tail call";
    return "function at line " + std::to_string(info.linedefined);
}

std::string CallStack(lua_State* state)
{
    std::string text = "\n\nstack traceback:\n";
    lua_Debug info;
    for (int level = 0; lua_getstack(state, level, &info); ++level)
    {
        lua_getinfo(state, "Snl", &info);
        text += std::string(info.short_src) + ":";
        if (info.currentline > 0)
            text += std::to_string(info.currentline) + ":";
        text += "  in " + FunctionText(info) + "\n";
    }
    return text;
}

// Describes the error value on top of the stack: "file:line text", then the local variables and the call
// stack.
std::string DescribeError(lua_State* state)
{
    const char* value = lua_tostring(state, -1);
    std::string text = value ? value : "invalid error description";
    lua_Debug info;
    if (!FindScriptLevel(state, info))
        return text + " in what was read from " + ScriptFilesRead(state);
    // Most messages start with their location already.
    const std::string place = std::string(info.short_src) + ":" + std::to_string(info.currentline) + ":";
    if (text.compare(0, place.size(), place) != 0)
        text = place + " " + text;
    return text + LocalValues(state, info) + CallStack(state);
}

int ScriptErrorHandler(lua_State* state)
{
    FatalError("Runtime error\n%s", DescribeError(state).c_str());
}
} // namespace

void RememberScriptFile(lua_State* state, const std::string& path)
{
    constexpr size_t kMost = 600; // characters
    const std::string before = ScriptFilesRead(state);
    const std::string files = before.empty() || before.size() > kMost ? path : path + ", " + before;
    lua_pushlightuserdata(state, const_cast<char*>(&filesKey));
    lua_pushstring(state, files.c_str());
    lua_rawset(state, LUA_REGISTRYINDEX);
}

// Allocates nothing from the interpreter's memory, which may have run out.
std::string ScriptFilesRead(lua_State* state)
{
    const ScriptStackGuard guard(state);
    lua_pushlightuserdata(state, const_cast<char*>(&filesKey));
    lua_rawget(state, LUA_REGISTRYINDEX);
    const char* files = lua_tostring(state, -1);
    return files ? files : "";
}

void CallScript(lua_State* state, int arguments, int results)
{
    const int handler = lua_gettop(state) - arguments;
    lua_pushcfunction(state, ScriptErrorHandler);
    lua_insert(state, handler);
    // The interpreter calls no handler when it runs out of memory.
    if (lua_pcall(state, arguments, results, handler) != 0)
        ScriptErrorHandler(state);
    lua_remove(state, handler);
}

int ScriptPanic(lua_State* state)
{
    return ScriptErrorHandler(state);
}
