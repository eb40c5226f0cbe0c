#pragma once

#include "script/interpreter.h"

#include <string_view>

// Hands a script's text to the compiler piece by piece, without the comments
// that run from a # to the end of its line. A precompiled chunk passes whole.
class ScriptText
{
public:
    explicit ScriptText(std::string_view text);

    std::string_view NextPiece(); // empty at the end

private:
    std::string_view left_;
    bool compiled_;
    bool linesStandAlone_; // no string or comment goes on in the next line
};

// Compiles the text and leaves the function or the error message on the stack.
// The result is that of `lua_load`.
int CompileScript(lua_State* state, std::string_view text, const char* chunkName);

// Puts versions of `load` and `loadstring` that know the dialect over the stock ones.
void RegisterCompileFunctions(lua_State* state);
