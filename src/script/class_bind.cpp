#include "script/class_bind.h"

#include <cstdlib>
#include <new>
#include <string>
#include <utility>

// Every object has a table of script fields that falls back on the methods of its
// class, so that the interpreter finds both without calling us:
//
//   handle --__index, __newindex--> fields --__index--> methods
//
// registry[class name] is the metatable of the fields.

struct ScriptHandle
{
    const void* mark; // tells our handles from other userdata
    ScriptObject* object;
    const char* className;
    lua_State* mainThread;
    int reference; // keeps the handle and its fields alive as long as the object
};

namespace
{
const char kMark = 0;

ScriptHandle* ToHandle(lua_State* state, int slot)
{
    auto* handle = static_cast<ScriptHandle*>(lua_touserdata(state, slot));
    if (!handle || lua_objlen(state, slot) != sizeof(ScriptHandle) || handle->mark != &kMark)
        return nullptr;
    return handle;
}

std::string WhatIsAt(lua_State* state, int slot)
{
    const ScriptHandle* handle = ToHandle(state, slot);
    if (!handle)
        return luaL_typename(state, slot);
    return handle->object ? handle->className : std::string(handle->className) + " that was removed";
}

int OnMissingName(lua_State* state)
{
    luaL_checkstring(state, 2);
    return 0;
}

void SetField(lua_State* state, const char* name, lua_CFunction function)
{
    lua_pushcfunction(state, function);
    lua_setfield(state, -2, name);
}

// Opens the table of that name, or the globals, on top of the stack.
void PushTarget(lua_State* state, const char* table)
{
    lua_pushvalue(state, LUA_GLOBALSINDEX);
    if (table)
        luaL_findtable(state, -1, table, 0);
}
} // namespace

ScriptObject::~ScriptObject()
{
    ClassBind::Release(*this);
}

ScriptObject* ToScriptObject(lua_State* state, int slot)
{
    const ScriptHandle* handle = ToHandle(state, slot);
    return handle ? handle->object : nullptr;
}

void RaiseWrongObject(lua_State* state, int slot, const char* expected)
{
    luaL_argerror(state, slot,
                  lua_pushfstring(state, "%s expected, got %s", expected, WhatIsAt(state, slot).c_str()));
    std::abort(); // never reached: the line above throws
}

void LuaClass::Register(lua_State* state, const char* name, MethodTables tables, lua_CFunction constructor)
{
    const ScriptStackGuard guard(state);
    lua_newtable(state); // the metatable of the fields
    lua_newtable(state); // the methods
    for (const auto& table : tables)
        for (const MethodTableEntry& method : table)
            SetField(state, method.name, method.function);
    lua_newtable(state);
    SetField(state, "__index", OnMissingName);
    lua_setmetatable(state, -2);
    lua_setfield(state, -2, "__index");
    lua_setfield(state, LUA_REGISTRYINDEX, name);
    if (constructor)
        lua_register(state, name, constructor);
}

void LuaClass::Unregister(lua_State* state, const char* name)
{
    lua_pushnil(state);
    lua_setfield(state, LUA_REGISTRYINDEX, name);
    lua_pushnil(state);
    lua_setglobal(state, name);
}

void ClassBind::Store(lua_State* state, ScriptObject& object, const char* className)
{
    Release(object);
    void* memory = lua_newuserdata(state, sizeof(ScriptHandle));
    object.handle_ = new (memory) ScriptHandle{&kMark, &object, className, MainThread(state), LUA_NOREF};

    lua_newtable(state); // the handle's metatable
    SetField(state, "__gc", OnCollect);
    lua_newtable(state); // the fields
    lua_getfield(state, LUA_REGISTRYINDEX, className);
    lua_setmetatable(state, -2);
    lua_pushvalue(state, -1);
    lua_setfield(state, -3, "__index");
    lua_setfield(state, -2, "__newindex");
    lua_setmetatable(state, -2);

    lua_pushvalue(state, -1);
    object.handle_->reference = luaL_ref(state, LUA_REGISTRYINDEX);
}

ScriptValueRef ClassBind::Find(lua_State* state, const ScriptObject* object)
{
    if (object && object->handle_)
        lua_rawgeti(state, LUA_REGISTRYINDEX, object->handle_->reference);
    else
        lua_pushnil(state);
    return {state, lua_gettop(state)};
}

void ClassBind::Release(ScriptObject& object)
{
    if (ScriptHandle* handle = std::exchange(object.handle_, nullptr))
    {
        handle->object = nullptr;
        luaL_unref(handle->mainThread, LUA_REGISTRYINDEX, handle->reference);
    }
}

// Only when the interpreter closes, since a living object keeps its handle.
int ClassBind::OnCollect(lua_State* state)
{
    if (ScriptObject* object = ToScriptObject(state, 1))
        object->handle_ = nullptr;
    return 0;
}

void SetFunctions(lua_State* state, const char* table, std::span<const MethodTableEntry> functions)
{
    const ScriptStackGuard guard(state);
    PushTarget(state, table);
    for (const MethodTableEntry& function : functions)
        SetField(state, function.name, function.function);
}

void SetConstants(lua_State* state, const char* table, std::span<const ScriptConstant> constants)
{
    const ScriptStackGuard guard(state);
    PushTarget(state, table);
    for (const ScriptConstant& constant : constants)
    {
        lua_pushnumber(state, constant.value);
        lua_setfield(state, -2, constant.name);
    }
}
