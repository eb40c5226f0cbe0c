#include "script/script_registry_ref.h"

#include <utility>

ScriptRegistryRef::ScriptRegistryRef(const ScriptValueRef& value)
    : interpreter_(ScriptState::OwnerOf(value.Interpreter()))
{
    lua_pushvalue(value.Interpreter(), value.Slot());
    number_ = luaL_ref(value.Interpreter(), LUA_REGISTRYINDEX);
}

ScriptRegistryRef& ScriptRegistryRef::operator=(ScriptRegistryRef&& other) noexcept
{
    std::swap(interpreter_, other.interpreter_);
    std::swap(number_, other.number_);
    return *this;
}

ScriptValueRef ScriptRegistryRef::Push(lua_State* state) const
{
    if (*this)
        lua_rawgeti(state, LUA_REGISTRYINDEX, number_);
    else
        lua_pushnil(state);
    return {state, lua_gettop(state)};
}

void ScriptRegistryRef::Reset()
{
    if (const std::shared_ptr<lua_State> interpreter = interpreter_.lock())
        luaL_unref(interpreter.get(), LUA_REGISTRYINDEX, number_);
    interpreter_.reset();
    number_ = LUA_NOREF;
}
