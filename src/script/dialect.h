#pragma once

#include "script/interpreter.h"

#include <string_view>

// Passes a script's text to the compiler in pieces, leaving out comments from a # to the end of its line.
// Precompiled chunks are passed unchanged.
class ScriptText
{
public:
    explicit ScriptText(std::string_view text);

    std::string_view NextPiece(); // empty at the end

private:
    std::string_view left_;
    bool compiled_;
    bool linesStandAlone_; // no string or comment continues on the next line
};

// Compiles the text and leaves the function or an error message on the stack. Returns the result of
// `lua_load`.
int CompileScript(lua_State* state, std::string_view text, const char* chunkName);

// Replaces the standard `load` and `loadstring` with versions that know the dialect.
void RegisterCompileFunctions(lua_State* state);
