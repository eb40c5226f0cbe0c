#pragma once

#include "script/class_bind.h"

// A timed state machine for menu scripts: a sequence of states, each a script table that may contain `Enter`,
// `Exit`, `Update`, `EnterCondition`, `ExitCondition` and an `Interval`. All times are in seconds.
class FSM : public ScriptObject
{
public:
    static constexpr const char* kScriptClass = "FSM";

    // Registers the class and deletes the machines of an earlier interpreter.
    static void ScriptInit(lua_State* state);

    // Steps every machine. Call once per frame.
    static void UpdateAll(float seconds);

    static void FSMRemoveAll();

    int AddState(lua_State* state, ScriptValueRef table); // returns its number, from 1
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
    bool removed_ = false; // deleted by the next UpdateAll, since one of its functions may be running
    float sinceUpdate_ = 0.0f;
    float sinceReset_ = 0.0f;
};
