#pragma once

#include "script/script_registry_ref.h"

struct ScriptHandle;

// The base class of all native objects that scripts can hold. Scripts have a handle to the object; using it
// after the object's end is a script error.
class ScriptObject
{
public:
    ScriptObject(const ScriptObject&) = delete;
    ScriptObject& operator=(const ScriptObject&) = delete;
    virtual ~ScriptObject();

protected:
    ScriptObject() = default;

    // Invalidates the handle, as if the object had been deleted.
    void ForgetScripts();

private:
    friend class ClassBind;
    ScriptRegistryRef reference_;    // empty if no script knows the object
    ScriptHandle* handle_ = nullptr; // valid as long as the reference
};

// The object behind a script's handle. Null if the value is no handle, or the object has been deleted.
ScriptObject* ToScriptObject(lua_State* state, int slot);

// Raises "<expected> expected, got <type of the value>".
[[noreturn]] void RaiseWrongObject(lua_State* state, int slot, const char* expected);

template <typename T> T& CheckScriptObject(lua_State* state, int slot)
{
    if (T* object = dynamic_cast<T*>(ToScriptObject(state, slot)))
        return *object;
    RaiseWrongObject(state, slot, T::kScriptClass);
}
