#pragma once

#include "script/script_state.h"

#include <gmock/gmock.h>

#include <string>

namespace scripts
{
// True if the text compiled and ran; its result or error is then on the stack.
inline bool Try(const ScriptState& state, const std::string& text)
{
    lua_State* interpreter = state.Interpreter();
    return ScriptState(interpreter).LoadBuffer(text, "=test") == 0 && lua_pcall(interpreter, 0, 1, 0) == 0;
}

inline std::string PopText(const ScriptState& state)
{
    lua_State* interpreter = state.Interpreter();
    lua_getglobal(interpreter, "tostring");
    lua_insert(interpreter, -2);
    lua_call(interpreter, 1, 1);
    const std::string text = lua_tostring(interpreter, -1);
    lua_pop(interpreter, 1);
    return text;
}

inline void Execute(const ScriptState& state, const std::string& text)
{
    const bool done = Try(state, text);
    const std::string result = PopText(state);
    EXPECT_TRUE(done) << text << "\n" << result;
}

// An expression's value as text, or the error that it raised.
inline std::string Evaluate(const ScriptState& state, const std::string& expression)
{
    const bool done = Try(state, "return " + expression);
    const std::string text = PopText(state);
    EXPECT_TRUE(done) << expression << "\n" << text;
    return text;
}

inline std::string ErrorOf(const ScriptState& state, const std::string& expression)
{
    EXPECT_FALSE(Try(state, "return " + expression)) << expression;
    return PopText(state);
}
} // namespace scripts
