#pragma once

// Publishes native objects to scripts. A class needs a name, a table with one
// line for each function, and a call:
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
// A class whose objects scripts make themselves is registered with a function
// that makes one; whoever that function hands it to owns it:
//
//   LuaClass::Register<Frame>(state, {kWindowMethods, kFrameMethods}, Constructor<&Frame::Create>);
//   -- local frame = Frame({Width = 10});  frame.onAction = function() ... end
//
// Scripts may set fields on every object; a field hides a method of its name.

#include "script/method.h"

#include <initializer_list>
#include <span>

// Of two methods with one name the later table's counts.
using MethodTables = std::initializer_list<std::span<const MethodTableEntry>>;

class LuaClass
{
public:
    template <typename T>
    static void Register(lua_State* state, MethodTables tables, lua_CFunction constructor = nullptr)
    {
        Register(state, T::kScriptClass, tables, constructor);
    }
    // Objects that scripts still hold keep working.
    template <typename T> static void Unregister(lua_State* state) { Unregister(state, T::kScriptClass); }

private:
    static void Register(lua_State* state, const char* name, MethodTables tables, lua_CFunction constructor);
    static void Unregister(lua_State* state, const char* name);
};

class ClassBind
{
public:
    // Registers the class and makes its one object the global of its name.
    template <typename T> static void BindGlobal(lua_State* state, T& object, MethodTables tables)
    {
        LuaClass::Register<T>(state, tables);
        Store(state, object, T::kScriptClass);
        lua_setglobal(state, T::kScriptClass);
    }

    // Makes the object's handle, with no fields yet, and pushes it.
    static void Store(lua_State* state, ScriptObject& object, const char* className);

    // Pushes the object's handle, or nil when it has none.
    static ScriptValueRef Find(lua_State* state, const ScriptObject* object);

private:
    friend class ScriptObject;
    static void Release(ScriptObject& object);
};

template <std::derived_from<ScriptObject> T> int ScriptResult<T*>::Push(lua_State* state, const T* object)
{
    return ClassBind::Find(state, object), 1;
}

// The script function that makes an object: `create` takes arguments like any method.
template <auto create> int Constructor(lua_State* state)
{
    auto* object = native_call::Call<create>(state, decltype(native_call::SignatureOf(create)){});
    ClassBind::Store(state, *object, std::remove_pointer_t<decltype(object)>::kScriptClass);
    return 1;
}

// Functions and numbers without an object: in the global table `table`, which is
// made when it is missing, or among the globals when it is null.
struct ScriptConstant
{
    const char* name;
    float value;
};
void SetFunctions(lua_State* state, const char* table, std::span<const MethodTableEntry> functions);
void SetConstants(lua_State* state, const char* table, std::span<const ScriptConstant> constants);
