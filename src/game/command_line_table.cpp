#include "game/command_line_table.h"

#include "core/command_line.h"
#include "core/path_name.h"
#include "script/script_state.h"

namespace
{
const CommandLineArgs* commandLine = nullptr;
}

void SetCommandLine(const CommandLineArgs* arguments)
{
    commandLine = arguments;
}

void PublishCommandLine(ScriptState& scripts)
{
    if (!commandLine)
        return;
    lua_State* state = scripts.Interpreter();
    lua_newtable(state);
    for (const CommandLineArgs::Token& token : commandLine->Tokens())
    {
        if (token.value)
            lua_pushstring(state, token.value->c_str());
        else
            lua_pushboolean(state, 1);
        lua_setfield(state, -2, ToLower(token.name).c_str());
    }
    lua_setglobal(state, "CommandLine");
}
