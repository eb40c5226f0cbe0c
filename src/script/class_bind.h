#pragma once

// Publishes native objects to scripts. A class needs a name, a table with a line for each function, and a
// call that binds them:
//
//   class Garage : public ScriptObject
//   {
//   public:
//       static constexpr const char* kScriptClass = "Garage";
//       int GetNumCars() const;
//       bool SellCar(int car);
//       int money = 0;
//   };
//
//   const MethodTableEntry kGarageMethods[] = {
//       Method<&Garage::GetNumCars>("GetNumCars"),
//       Method<&Garage::SellCar>("SellCar"),
//       Method<[](Garage& garage) { return garage.money; }>("GetMoney"),
//   };
//
//   ClassBind::BindGlobal(state, garage, {kGarageMethods});  // Garage:SellCar(2)
//
// If scripts create the objects, register the class with a function that does so. That function also decides
// who owns them:
//
//   LuaClass::Register<Frame>(state, {kWindowMethods, kFrameMethods}, Constructor<&Frame::Create>);
//   -- local frame = Frame({Width = 10});  frame.onAction = function() ... end
//
// Scripts may set fields on any object. A field hides a method of the same name.

#include "script/method.h"

#include <initializer_list>
#include <span>

// If two methods have the same name, the one from the later table wins.
using MethodTables = std::initializer_list<std::span<const MethodTableEntry>>;

class LuaClass
{
public:
    template <typename T>
    static void Register(lua_State* state, MethodTables tables, lua_CFunction constructor = nullptr)
    {
        Register(state, T::kScriptClass, tables, constructor);
    }
    // Objects that scripts still hold remain usable.
    template <typename T> static void Unregister(lua_State* state) { Unregister(state, T::kScriptClass); }

private:
    static void Register(lua_State* state, const char* name, MethodTables tables, lua_CFunction constructor);
    static void Unregister(lua_State* state, const char* name);
};

class ClassBind
{
public:
    // Registers the class and publishes its only object as a global of the same name.
    template <typename T> static void BindGlobal(lua_State* state, T& object, MethodTables tables)
    {
        LuaClass::Register<T>(state, tables);
        Store(state, object, T::kScriptClass);
        lua_setglobal(state, T::kScriptClass);
    }

    // Creates and pushes the object's handle, without any fields.
    static void Store(lua_State* state, ScriptObject& object, const char* className);

    // Pushes the object's handle, or nil if it has none.
    static ScriptValueRef Find(lua_State* state, const ScriptObject* object);

private:
    friend class ScriptObject;
    static void Release(ScriptObject& object);
};

template <std::derived_from<ScriptObject> T> int ScriptResult<T*>::Push(lua_State* state, const T* object)
{
    return ClassBind::Find(state, object), 1;
}

// A script function that creates an object. `create` takes arguments like any method.
template <auto create> int Constructor(lua_State* state)
{
    auto* object = native_call::Call<create>(state, decltype(native_call::SignatureOf(create)){});
    ClassBind::Store(state, *object, std::remove_pointer_t<decltype(object)>::kScriptClass);
    return 1;
}

// Functions and numbers that belong to no object. They go into the global table `table`, which is created if
// missing, or among the globals if it is null.
struct ScriptConstant
{
    const char* name;
    float value;
};
void SetFunctions(lua_State* state, const char* table, std::span<const MethodTableEntry> functions);
void SetConstants(lua_State* state, const char* table, std::span<const ScriptConstant> constants);
