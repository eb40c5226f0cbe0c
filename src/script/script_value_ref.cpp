#include "core/fatal_error.h"
#include "core/format_text.h"
#include "script/script_error.h"
#include "script/script_state.h"

#include <algorithm>
#include <cstdarg>
#include <cstring>

namespace
{
int Truncated(float value)
{
    constexpr float kLimit = 2147483648.0f;
    if (value >= kLimit)
        return INT32_MAX;
    return value >= -kLimit ? static_cast<int>(value) : INT32_MIN;
}

bool BoolAt(lua_State* state, int slot)
{
    if (lua_isnumber(state, slot)) // also true for a string that contains a number
        return Truncated(lua_tonumber(state, slot)) != 0;
    return lua_toboolean(state, slot);
}

float ElementAt(lua_State* state, int table, int index)
{
    if (!lua_istable(state, table))
        return 0.0f;
    lua_rawgeti(state, table, index);
    const float value = lua_tonumber(state, -1);
    lua_pop(state, 1);
    return value;
}

// A loader may leave many values on the stack, and the interpreter itself does not check for space.
ScriptValueRef Top(lua_State* state)
{
    luaL_checkstack(state, LUA_MINSTACK, "too many values in use");
    return {state, lua_gettop(state)};
}
} // namespace

void PushWideString(lua_State* state, const std::u16string& text)
{
    lua_pushlstring(state, reinterpret_cast<const char*>(text.c_str()), 2 * text.size() + 2);
}

std::u16string ToWideString(lua_State* state, int slot)
{
    size_t bytes = 0;
    const char* data = lua_tolstring(state, slot, &bytes);
    std::u16string text(bytes / 2, u'\0');
    if (!text.empty())
        std::memcpy(text.data(), data, 2 * text.size());
    text.resize(std::min(text.find(u'\0'), text.size()));
    return text;
}

ScriptValueRef ScriptValueRef::FromGlobal(const ScriptState& state, const char* name)
{
    lua_getglobal(state.Interpreter(), name);
    return Top(state.Interpreter());
}

ScriptValueRef ScriptValueRef::FromRegistry(const ScriptState& state, const char* name)
{
    lua_getfield(state.Interpreter(), LUA_REGISTRYINDEX, name);
    return Top(state.Interpreter());
}

ScriptValueRef ScriptValueRef::FromIndex(const ScriptValueRef& table, int index)
{
    // The interpreter does not check that this is a table.
    if (table.IsTable())
        lua_rawgeti(table.state_, table.slot_, index);
    else
        lua_pushnil(table.state_);
    return Top(table.state_);
}

ScriptValueRef ScriptValueRef::GetField(const char* name) const
{
    lua_getfield(state_, slot_, name);
    return Top(state_);
}

bool ScriptValueRef::ToBool() const
{
    return BoolAt(state_, slot_);
}

int ScriptValueRef::ToInt() const
{
    return lua_isboolean(state_, slot_) ? lua_toboolean(state_, slot_) : Truncated(ToFloat());
}

float ScriptValueRef::ToFloat() const
{
    return lua_tonumber(state_, slot_);
}

const char* ScriptValueRef::ToString() const
{
    return lua_tostring(state_, slot_);
}

Vector2 ScriptValueRef::ToVector2() const
{
    return {ElementAt(state_, slot_, 1), ElementAt(state_, slot_, 2)};
}

Vector3 ScriptValueRef::ToVector3() const
{
    return {ElementAt(state_, slot_, 1), ElementAt(state_, slot_, 2), ElementAt(state_, slot_, 3)};
}

Vector4 ScriptValueRef::ToVector4() const
{
    const Vector3 xyz = ToVector3();
    return {xyz.x, xyz.y, xyz.z, ElementAt(state_, slot_, 4)};
}

bool ScriptValueRef::IsNil() const
{
    return lua_isnil(state_, slot_);
}

bool ScriptValueRef::IsTable() const
{
    return lua_istable(state_, slot_);
}

bool ScriptValueRef::IsFunction() const
{
    return lua_isfunction(state_, slot_);
}

bool ScriptValueRef::IsString() const
{
    return lua_isstring(state_, slot_);
}

int ScriptValueRef::Length() const
{
    return static_cast<int>(lua_objlen(state_, slot_));
}

float ScriptValueRef::GetFieldFloat(const char* name, float missing) const
{
    const ScriptStackGuard guard(state_);
    const ScriptValueRef field = GetField(name);
    return field.IsNil() ? missing : field.ToFloat();
}

int ScriptValueRef::GetFieldInt(const char* name) const
{
    return Truncated(GetFieldFloat(name));
}

std::string ScriptValueRef::GetFieldString(const char* name) const
{
    const ScriptStackGuard guard(state_);
    const char* text = GetField(name).ToString();
    return text ? text : "";
}

Vector2 ScriptValueRef::GetFieldVector2(const char* name) const
{
    const ScriptStackGuard guard(state_);
    return GetField(name).ToVector2();
}

Vector3 ScriptValueRef::GetFieldVector3(const char* name) const
{
    const ScriptStackGuard guard(state_);
    return GetField(name).ToVector3();
}

Vector4 ScriptValueRef::GetFieldVector4(const char* name) const
{
    const ScriptStackGuard guard(state_);
    return GetField(name).ToVector4();
}

void ScriptValueRef::SetFieldInt(const char* name, int value) const
{
    lua_pushinteger(state_, value);
    lua_setfield(state_, slot_, name);
}

void ScriptValueRef::SetFieldFloat(const char* name, float value) const
{
    lua_pushnumber(state_, value);
    lua_setfield(state_, slot_, name);
}

void ScriptValueRef::SetFieldString(const char* name, const char* value) const
{
    lua_pushstring(state_, value);
    lua_setfield(state_, slot_, name);
}

void ScriptValueRef::SetFieldWString(const char* name, const std::u16string& value) const
{
    PushWideString(state_, value);
    lua_setfield(state_, slot_, name);
}

void ScriptValueRef::SetFieldValue(const char* name, const ScriptValueRef& value) const
{
    lua_pushvalue(state_, value.slot_);
    lua_setfield(state_, slot_, name);
}

void ScriptValueRef::SetMetatable(const ScriptValueRef& target) const
{
    lua_pushvalue(state_, slot_);
    lua_setmetatable(state_, target.slot_);
}

void ScriptValueRef::Refuse(const char* format, ...) const
{
    va_list arguments;
    va_start(arguments, format);
    const std::string text = FormatTextV(format, arguments);
    va_end(arguments);
    FatalError("%s: %s", ScriptFilesRead(state_).c_str(), text.c_str());
}
