#pragma once

#include "core/maths.h"
#include "script/interpreter.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

class ScriptState;

// Text for the screen is stored in strings of UTF-16 units that end with a zero unit.
void PushWideString(lua_State* state, const std::u16string& text);
std::u16string ToWideString(lua_State* state, int slot); // up to the zero unit or the end of the string

// A value on the interpreter's stack. Reading through it pops whatever the read pushed; the value itself
// remains until the stack is restored.
class ScriptValueRef
{
public:
    ScriptValueRef(lua_State* state, int slot) : state_(state), slot_(slot) {}

    static ScriptValueRef FromGlobal(const ScriptState& state, const char* name);
    static ScriptValueRef FromIndex(const ScriptValueRef& table, int index); // raw access, from 1
    ScriptValueRef GetField(const char* name) const;

    bool ToBool() const; // nil, false, 0 and numbers between -1 and 1 are false
    int ToInt() const;
    float ToFloat() const;
    const char* ToString() const; // null if it is no text or number; copy it before the next operation
    std::u16string ToWideString() const { return ::ToWideString(state_, slot_); }
    Vector2 ToVector2() const; // from the list part of a table; missing elements are 0
    Vector3 ToVector3() const;
    Vector4 ToVector4() const;
    bool IsNil() const;
    bool IsTable() const;
    bool IsFunction() const;
    bool IsString() const; // also true for a number
    int Length() const;    // of the list part of a table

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

    // Ends the program, naming the file that the value came from and what is wrong with it.
    [[noreturn]] void Refuse(const char* format, ...) const __attribute__((format(printf, 2, 3)));

    // No caller in the game.
    static ScriptValueRef FromRegistry(const ScriptState& state, const char* name);
    void SetFieldValue(const char* name, const ScriptValueRef& value) const;
    void SetMetatable(const ScriptValueRef& target) const; // sets this table as the target's metatable

    lua_State* Interpreter() const { return state_; }
    int Slot() const { return slot_; }

private:
    lua_State* state_;
    int slot_;
};

// An interpreter. To read a data file, a loader creates one, runs the file, reads the globals that the file
// has set, and closes the interpreter.
class ScriptState
{
public:
    explicit ScriptState(const char* name = "unnamed");
    explicit ScriptState(lua_State* borrowed) : state_(borrowed) {}
    ScriptState(const ScriptState&) = delete;
    ScriptState& operator=(const ScriptState&) = delete;

    // Errors end the program with "Load error" or "Runtime error" and their location in the script.
    void RunFile(const std::string& path, uint32_t openFlags = 0);
    // Returns 0 and leaves the compiled function on the stack, or 4 and a message if memory runs out. A
    // syntax error ends the program.
    int LoadFile(const std::string& path, uint32_t openFlags = 0);
    int LoadBuffer(std::string_view text, const char* chunkName);
    void TuneCollector();

    ScriptValueRef GetGlobal(const char* name) const { return ScriptValueRef::FromGlobal(*this, name); }
    int GetGlobalInt(const char* name) const;
    Vector2 GetGlobalVector2(const char* name) const;
    Vector4 GetGlobalVector4(const char* name) const;
    ScriptValueRef NewTable();
    void PushInteger(int value) { lua_pushinteger(state_, value); } // No caller in the game.
    void PushWideString(const std::u16string& text) { ::PushWideString(state_, text); }
    void Pop(int count) { lua_pop(state_, count); }

    lua_State* Interpreter() const { return state_; }

    // The main interpreter behind a coroutine or a borrowed state.
    static std::weak_ptr<lua_State> OwnerOf(lua_State* state);

private:
    lua_State* state_;
    std::shared_ptr<lua_State> owned_; // null if the interpreter is borrowed
};

// Restores the height of the stack at the end of the scope.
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
