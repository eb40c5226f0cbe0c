#pragma once

#include "script/script_state.h"

#include <memory>

// Keeps a script value alive for native code: a callback, a user value or an object's handle. Empty if never
// set, or after its interpreter has closed.
class ScriptRegistryRef
{
public:
    ScriptRegistryRef() = default;
    explicit ScriptRegistryRef(const ScriptValueRef& value);
    ~ScriptRegistryRef() { Reset(); }
    ScriptRegistryRef(ScriptRegistryRef&& other) noexcept { *this = std::move(other); }
    ScriptRegistryRef& operator=(ScriptRegistryRef&& other) noexcept;

    explicit operator bool() const { return !interpreter_.expired(); }
    ScriptValueRef Push(lua_State* state) const; // pushes nil if empty
    lua_State* Interpreter() const { return interpreter_.lock().get(); }
    void Reset();
    int Number() const { return number_; } // the argument for the script function `getref`

private:
    std::weak_ptr<lua_State> interpreter_;
    int number_ = LUA_NOREF;
};
