#pragma once

// Turns native functions into script functions: reads the arguments by the function's type, calls it, and
// returns its result.
//
//   parameter                     what a script may pass
//   ---------                     ----------------------
//   int, uint8_t, ...             a number, truncated; true is 1, anything else 0
//   float                         a number, otherwise 0
//   bool                          nil, false and numbers between -1 and 1 are false
//   const char*, std::string      text or a number; otherwise null or empty
//   std::u16string                text for the screen
//   Vector2                       a table {x, y}, otherwise zeros
//   T&, T*                        an object of class T; T* also accepts nil
//   ScriptValueRef                anything
//   std::optional<...>            the same, nil or nothing
//   Rounded, Truth, Required<...> see below
//   lua_State*                    takes no argument
//
// A function may return the same types, void, or ScriptResults if it has pushed its results itself. An object
// is returned as its handle, or nil if it has none.

#include "script/script_object.h"
#include "script/script_state.h"

#include <cmath>
#include <concepts>
#include <functional>
#include <optional>
#include <string>
#include <tuple>
#include <type_traits>

// An integer, rounded to the nearest.
struct Rounded
{
    int value;
    operator int() const { return value; }
};

// A boolean by the language's own rule: only nil and false are false.
struct Truth
{
    bool value;
    operator bool() const { return value; }
};

// A mandatory number or text: anything else raises the interpreter's argument error.
template <typename T> struct Required
{
    T value;
    operator T() const { return value; }
};

struct ScriptResults
{
    int count;
};

// How to read a parameter of a type. Other folders add types of their own.
template <typename T> struct ScriptArgument;

template <std::integral T> struct ScriptArgument<T>
{
    static T Read(lua_State* state, int slot) { return static_cast<T>(ScriptValueRef(state, slot).ToInt()); }
};
template <> struct ScriptArgument<float>
{
    static float Read(lua_State* state, int slot) { return lua_tonumber(state, slot); }
};
template <> struct ScriptArgument<bool>
{
    static bool Read(lua_State* state, int slot) { return ScriptValueRef(state, slot).ToBool(); }
};
template <> struct ScriptArgument<const char*>
{
    static const char* Read(lua_State* state, int slot) { return lua_tostring(state, slot); }
};
template <> struct ScriptArgument<std::string>
{
    static std::string Read(lua_State* state, int slot)
    {
        const char* text = lua_tostring(state, slot);
        return text ? text : "";
    }
};
template <> struct ScriptArgument<std::u16string>
{
    static std::u16string Read(lua_State* state, int slot) { return ToWideString(state, slot); }
};
template <> struct ScriptArgument<Vector2>
{
    static Vector2 Read(lua_State* state, int slot)
    {
        const ScriptValueRef value(state, slot);
        return value.IsTable() ? value.ToVector2() : Vector2();
    }
};
template <> struct ScriptArgument<ScriptValueRef>
{
    static ScriptValueRef Read(lua_State* state, int slot) { return {state, slot}; }
};
template <> struct ScriptArgument<Rounded>
{
    static Rounded Read(lua_State* state, int slot)
    {
        return {static_cast<int>(std::lrint(lua_tonumber(state, slot)))};
    }
};
template <> struct ScriptArgument<Truth>
{
    static Truth Read(lua_State* state, int slot) { return {lua_toboolean(state, slot) != 0}; }
};
template <> struct ScriptArgument<Required<float>>
{
    static Required<float> Read(lua_State* state, int slot) { return {luaL_checknumber(state, slot)}; }
};
template <> struct ScriptArgument<Required<int>>
{
    static Required<int> Read(lua_State* state, int slot)
    {
        luaL_checknumber(state, slot);
        return {ScriptValueRef(state, slot).ToInt()};
    }
};
template <> struct ScriptArgument<Required<const char*>>
{
    static Required<const char*> Read(lua_State* state, int slot) { return {luaL_checkstring(state, slot)}; }
};
template <std::derived_from<ScriptObject> T> struct ScriptArgument<T*>
{
    static T* Read(lua_State* state, int slot)
    {
        return lua_isnoneornil(state, slot) ? nullptr : &CheckScriptObject<T>(state, slot);
    }
};
template <typename T> struct ScriptArgument<std::optional<T>>
{
    static std::optional<T> Read(lua_State* state, int slot)
    {
        if (lua_isnoneornil(state, slot))
            return std::nullopt;
        return ScriptArgument<T>::Read(state, slot);
    }
};

// How to push a result of a type. Returns the number of script values.
template <typename T> struct ScriptResult;

template <typename T>
requires std::is_arithmetic_v<T>
struct ScriptResult<T>
{
    static int Push(lua_State* state, T value) { return lua_pushnumber(state, static_cast<float>(value)), 1; }
};
template <> struct ScriptResult<bool>
{
    static int Push(lua_State* state, bool value) { return lua_pushboolean(state, value), 1; }
};
template <> struct ScriptResult<const char*>
{
    // Null becomes nil.
    static int Push(lua_State* state, const char* text) { return lua_pushstring(state, text), 1; }
};
template <> struct ScriptResult<std::string>
{
    static int Push(lua_State* state, const std::string& text)
    {
        return lua_pushlstring(state, text.data(), text.size()), 1;
    }
};
template <> struct ScriptResult<std::u16string>
{
    static int Push(lua_State* state, const std::u16string& text) { return PushWideString(state, text), 1; }
};
template <> struct ScriptResult<ScriptValueRef>
{
    static int Push(lua_State* state, ScriptValueRef value) { return lua_pushvalue(state, value.Slot()), 1; }
};
template <> struct ScriptResult<ScriptResults>
{
    static int Push(lua_State*, ScriptResults results) { return results.count; }
};
template <std::derived_from<ScriptObject> T> struct ScriptResult<T*>
{
    static int Push(lua_State* state, const T* object);
};
template <typename T> struct ScriptResult<std::optional<T>>
{
    static int Push(lua_State* state, const std::optional<T>& value)
    {
        return value ? ScriptResult<T>::Push(state, *value) : (lua_pushnil(state), 1);
    }
};

// A row in a class's method table, or in a library.
struct MethodTableEntry
{
    const char* name;
    lua_CFunction function;
};

namespace native_call
{
template <typename Result, typename... Parameters> struct Signature
{
};
template <typename R, typename... P> Signature<R, P...> SignatureOf(R (*)(P...));
template <typename R, typename C, typename... P> Signature<R, C&, P...> SignatureOf(R (C::*)(P...));
template <typename R, typename C, typename... P> Signature<R, C&, P...> SignatureOf(R (C::*)(P...) const);
template <typename Lambda> auto SignatureOf(Lambda lambda) -> decltype(SignatureOf(+lambda));

// Reads the next argument. `last` is the slot of the previous one.
template <typename P> decltype(auto) ReadNext(lua_State* state, int& last)
{
    using Value = std::remove_cvref_t<P>;
    if constexpr (std::is_same_v<P, lua_State*>)
        return state;
    else if constexpr (std::is_reference_v<P> && std::derived_from<Value, ScriptObject>)
        return CheckScriptObject<Value>(state, ++last);
    else
        return ScriptArgument<Value>::Read(state, ++last);
}

template <auto function, typename R, typename... P> R Call(lua_State* state, Signature<R, P...>)
{
    int last = 0;
    // Braces guarantee that the arguments are read in order.
    std::tuple<decltype(ReadNext<P>(state, last))...> arguments{ReadNext<P>(state, last)...};
    return std::apply(function, std::move(arguments));
}

template <auto function> int Run(lua_State* state)
{
    using Type = decltype(SignatureOf(function));
    using Result = decltype(Call<function>(state, Type{}));
    if constexpr (std::is_void_v<Result>)
        return Call<function>(state, Type{}), 0;
    else
        return ScriptResult<std::remove_cvref_t<Result>>::Push(state, Call<function>(state, Type{}));
}
} // namespace native_call

// A member function, a free function or a lambda without captures. If an object precedes the parameters, it
// is the one before the colon in the script.
template <auto function> constexpr MethodTableEntry Method(const char* name)
{
    return {name, native_call::Run<function>};
}
