#pragma once

#include "script/script_registry_ref.h"

struct ScriptHandle;

// The base of every native object that scripts can hold. Scripts keep a handle
// to it; once the object has died, using the handle is a script error.
class ScriptObject
{
public:
    ScriptObject(const ScriptObject&) = delete;
    ScriptObject& operator=(const ScriptObject&) = delete;
    virtual ~ScriptObject();

protected:
    ScriptObject() = default;

    // For scripts it has died, though it still lives for a moment.
    void ForgetScripts();

private:
    friend class ClassBind;
    ScriptRegistryRef reference_;    // empty while no script knows the object
    ScriptHandle* handle_ = nullptr; // lives as long as the reference
};

// The object behind a script's handle; null when the value is no handle or the object has died.
ScriptObject* ToScriptObject(lua_State* state, int slot);

// Raises "<expected> expected, got <what the slot holds>".
[[noreturn]] void RaiseWrongObject(lua_State* state, int slot, const char* expected);

template <typename T> T& CheckScriptObject(lua_State* state, int slot)
{
    if (T* object = dynamic_cast<T*>(ToScriptObject(state, slot)))
        return *object;
    RaiseWrongObject(state, slot, T::kScriptClass);
}
