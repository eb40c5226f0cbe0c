#pragma once

#include "script/class_bind.h"

// A menu script's timed sequence: states in a row, each a script table that may
// hold `Enter`, `Exit`, `Update`, `EnterCondition`, `ExitCondition` and an
// `Interval`. All times are seconds.
class FSM : public ScriptObject
{
public:
    static constexpr const char* kScriptClass = "FSM";

    // Publishes the class; machines of an earlier interpreter go.
    static void ScriptInit(lua_State* state);

    // Steps every machine, once a frame.
    static void UpdateAll(float seconds);

    static void FSMRemoveAll();

    int AddState(lua_State* state, ScriptValueRef table); // gives its number, from 1
    void RemoveState(lua_State* state, Rounded index);
    void RemoveAll(lua_State* state);
    void Remove() { removed_ = true; }
    void Reset();
    void Step(lua_State* state, float seconds);

private:
    static FSM* Create(lua_State* state);
    int NextIndex(lua_State* state, const ScriptValueRef& states, const ScriptValueRef& current) const;

    ScriptRegistryRef states_;
    int current_ = 1;
    bool entering_ = true;
    bool removed_ = false; // the next UpdateAll deletes it: one of its functions may be running
    float sinceUpdate_ = 0.0f;
    float sinceReset_ = 0.0f;
};
