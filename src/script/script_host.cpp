#include "script/script_host.h"

#include "core/file.h"
#include "core/use_counted.h"
#include "script/base_script.h"
#include "script/class_bind.h"
#include "script/fsm.h"
#include "script/property_db_bind.h"
#include "script/script_binding.h"
#include "script/script_error.h"

#include <cstdio>

namespace
{
UseCounted<ScriptHost> scriptHost;

unsigned nextId = 0;

std::string GetId()
{
    char text[9];
    std::snprintf(text, sizeof text, "%x", nextId++);
    return text;
}

ScriptResults GetRef(lua_State* state, Rounded number)
{
    lua_rawgeti(state, LUA_REGISTRYINDEX, number);
    return {1};
}

std::optional<bool> Exists(Required<const char*> name)
{
    return KCORE::File::Exists(name.value) ? std::optional(true) : std::nullopt;
}

const MethodTableEntry kFunctions[] = {
    Method<GetRef>("getref"),
    Method<GetId>("getid"),
    Method<Exists>("exists"),
};

const MethodTableEntry kHostMethods[] = {
    Method<[] {}>("LOG"),
};
} // namespace

bool ScriptHost::Startup()
{
    nextId = 0;
    state_.reset();
    state_ = std::make_unique<ScriptState>();
    lua_State* state = state_->Interpreter();
    ClassBind::BindGlobal(state, *this, {kHostMethods});
    SetFunctions(state, nullptr, kFunctions);
    FSM::ScriptInit(state);
    PropertyDbBind::ScriptInit(state);
    if (RunBuffer(kBaseScript, "ScriptHost") != 0)
        return false;
    ScriptBinding::BindAll(*state_);
    return true;
}

int ScriptHost::RunFile(const std::string& path)
{
    const ScriptStackGuard guard(*state_);
    return Run(state_->LoadFile(path));
}

int ScriptHost::RunBuffer(std::string_view text, const char* chunkName)
{
    const ScriptStackGuard guard(*state_);
    return Run(state_->LoadBuffer(text, chunkName));
}

// Calls the function that loading left on the stack.
int ScriptHost::Run(int loadResult)
{
    if (loadResult == 0)
    {
        CallScript(state_->Interpreter(), 0, 0);
        lua_gc(state_->Interpreter(), LUA_GCCOLLECT, 0);
    }
    return loadResult;
}

void AcquireScriptHost()
{
    scriptHost.Acquire();
}

void ReleaseScriptHost()
{
    scriptHost.Release();
}

ScriptHost* GetScriptHost()
{
    return scriptHost.Get();
}
