#include "script/class_bind.h"

#include <cstdlib>
#include <new>
#include <string>

// Every object has a table of script fields that falls back to the methods of its class, so the interpreter
// finds both without calling native code:
//
//   handle --__index, __newindex--> fields --__index--> methods
//
// registry[class name] is the metatable of the fields.

struct ScriptHandle
{
    const void* mark; // tells our handles from other userdata
    ScriptObject* object;
    const char* className;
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

// Pushes the global table of that name, or the table of globals.
void PushTarget(lua_State* state, const char* table)
{
    lua_pushvalue(state, LUA_GLOBALSINDEX);
    if (table)
        luaL_findtable(state, -1, table, 0);
}
} // namespace

ScriptObject::~ScriptObject()
{
    ForgetScripts();
}

void ScriptObject::ForgetScripts()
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
    object.handle_ = new (memory) ScriptHandle{&kMark, &object, className};

    lua_newtable(state); // the handle's metatable
    lua_newtable(state); // the fields
    lua_getfield(state, LUA_REGISTRYINDEX, className);
    lua_setmetatable(state, -2);
    lua_pushvalue(state, -1);
    lua_setfield(state, -3, "__index");
    lua_setfield(state, -2, "__newindex");
    lua_setmetatable(state, -2);
    // The handle and its fields live as long as the object.
    object.reference_ = ScriptRegistryRef({state, lua_gettop(state)});
}

ScriptValueRef ClassBind::Find(lua_State* state, const ScriptObject* object)
{
    static const ScriptRegistryRef none;
    return (object ? object->reference_ : none).Push(state);
}

void ClassBind::Release(ScriptObject& object)
{
    if (object.reference_)
        object.handle_->object = nullptr;
    object.reference_.Reset();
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
