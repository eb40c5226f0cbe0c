#pragma once

#include "core/maths.h"
#include "script/interpreter.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

class ScriptState;

// Texts for the screen are strings of UTF-16 units with one zero unit at the end.
void PushWideString(lua_State* state, const std::u16string& text);
std::u16string ToWideString(lua_State* state, int slot); // up to the zero unit or the string's end

// A value that an operation left on the interpreter's stack. Reading through it
// pops what the read pushed; the value itself stays until the stack is restored.
class ScriptValueRef
{
public:
    ScriptValueRef(lua_State* state, int slot) : state_(state), slot_(slot) {}

    static ScriptValueRef FromGlobal(const ScriptState& state, const char* name);
    static ScriptValueRef FromRegistry(const ScriptState& state, const char* name);
    static ScriptValueRef FromIndex(const ScriptValueRef& table, int index); // raw, from 1
    ScriptValueRef GetField(const char* name) const;

    bool ToBool() const; // nil, false, 0 and numbers between -1 and 1 are false
    int ToInt() const;
    float ToFloat() const;
    const char* ToString() const; // null when it has no text; copy it before the next operation
    std::u16string ToWideString() const { return ::ToWideString(state_, slot_); }
    Vector2 ToVector2() const; // from a table's list part; what is missing is 0
    Vector3 ToVector3() const;
    Vector4 ToVector4() const;
    bool IsNil() const;
    bool IsTable() const;
    bool IsFunction() const;
    bool IsString() const; // also true for a number
    int Length() const;    // of a table's list part

    float GetFieldFloat(const char* name, float missing = 0.0f) const;
    int GetFieldInt(const char* name) const;
    std::string GetFieldString(const char* name) const;
    Vector2 GetFieldVector2(const char* name) const;
    Vector3 GetFieldVector3(const char* name) const;
    Vector4 GetFieldVector4(const char* name) const;

    void SetFieldInt(const char* name, int value) const;
    void SetFieldFloat(const char* name, float value) const;
    void SetFieldString(const char* name, const char* value) const;
    void SetFieldWString(const char* name, const std::u16string& value) const;
    void SetFieldValue(const char* name, const ScriptValueRef& value) const;
    void SetMetatable(const ScriptValueRef& target) const; // this becomes the target's metatable

    // Ends the program with the file that the value was read from, and what is wrong with it.
    [[noreturn]] void Refuse(const char* format, ...) const __attribute__((format(printf, 2, 3)));

    lua_State* Interpreter() const { return state_; }
    int Slot() const { return slot_; }

private:
    lua_State* state_;
    int slot_;
};

// One interpreter. A loader of a data file makes its own, runs the file, reads the
// globals that the file set, and lets it go.
class ScriptState
{
public:
    explicit ScriptState(const char* name = "unnamed");
    explicit ScriptState(lua_State* borrowed) : state_(borrowed) {}
    ScriptState(const ScriptState&) = delete;
    ScriptState& operator=(const ScriptState&) = delete;

    // Ends the program with "Load error" or "Runtime error" and the place in the script.
    void RunFile(const std::string& path, uint32_t openFlags = 0);
    // 0 leaves the compiled function on the stack, 4 the message about the lack of
    // memory. A script that is no script ends the program.
    int LoadFile(const std::string& path, uint32_t openFlags = 0);
    int LoadBuffer(std::string_view text, const char* chunkName);
    void TuneCollector();

    ScriptValueRef GetGlobal(const char* name) const { return ScriptValueRef::FromGlobal(*this, name); }
    int GetGlobalInt(const char* name) const;
    Vector2 GetGlobalVector2(const char* name) const;
    Vector4 GetGlobalVector4(const char* name) const;
    ScriptValueRef NewTable();
    void PushInteger(int value) { lua_pushinteger(state_, value); }
    void PushWideString(const std::u16string& text) { ::PushWideString(state_, text); }
    void Pop(int count) { lua_pop(state_, count); }

    lua_State* Interpreter() const { return state_; }

    // The whole interpreter that a coroutine or a borrowed state belongs to.
    static std::weak_ptr<lua_State> OwnerOf(lua_State* state);

private:
    lua_State* state_;
    std::shared_ptr<lua_State> owned_; // null when the interpreter is borrowed
};

// Restores the stack's height when it goes.
class ScriptStackGuard
{
public:
    explicit ScriptStackGuard(lua_State* state) : state_(state), top_(lua_gettop(state)) {}
    explicit ScriptStackGuard(const ScriptState& state) : ScriptStackGuard(state.Interpreter()) {}
    ~ScriptStackGuard() { lua_settop(state_, top_); }
    ScriptStackGuard(const ScriptStackGuard&) = delete;
    ScriptStackGuard& operator=(const ScriptStackGuard&) = delete;

private:
    lua_State* state_;
    int top_;
};
