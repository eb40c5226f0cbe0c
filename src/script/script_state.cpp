#include "script/script_state.h"

#include "core/fatal_error.h"
#include "core/file.h"
#include "script/dialect.h"
#include "script/script_error.h"
#include "script/script_libraries.h"

#include <cstdlib>

namespace
{
void* ScriptAlloc(void*, void* block, size_t, size_t newSize)
{
    if (newSize != 0)
        return std::realloc(block, newSize);
    std::free(block);
    return nullptr;
}
} // namespace

ScriptState::ScriptState(const char* name)
    : state_(lua_newstate(ScriptAlloc, this)), owned_(state_, lua_close)
{
    if (!state_)
        FatalError("No memory is left for the script state \"%s\"", name);
    lua_atpanic(state_, ScriptPanic);
    // Loaders live briefly and menus run every frame: collect early, in small steps.
    lua_gc(state_, LUA_GCSETPAUSE, 120);
    lua_gc(state_, LUA_GCSETSTEPMUL, 300);
    lua_gc(state_, LUA_GCRESTART, 0);
    OpenScriptLibraries(state_);
}

std::weak_ptr<lua_State> ScriptState::OwnerOf(lua_State* state)
{
    void* owner = nullptr; // what the constructor gave as the allocator's data
    lua_getallocf(state, &owner);
    return static_cast<ScriptState*>(owner)->owned_;
}

void ScriptState::TuneCollector()
{
    lua_gc(state_, LUA_GCSETSTEPMUL, 120);
    lua_gc(state_, LUA_GCSTEP, 30);
}

void ScriptState::RunFile(const std::string& path, uint32_t openFlags)
{
    const ScriptStackGuard guard(*this);
    lua_pushcfunction(state_, ScriptErrorHandler);
    const int handler = lua_gettop(state_);
    // Half a file would read as zeros.
    if (LoadFile(path, openFlags) != 0)
        FatalError("Load error\n%s: %s", path.c_str(), lua_tostring(state_, -1));
    lua_pcall(state_, 0, 0, handler);
}

int ScriptState::LoadFile(const std::string& path, uint32_t openFlags)
{
    const Bytes bytes = KCORE::File::ReadAll(path, openFlags);
    const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    return LoadBuffer(text, ("@" + path).c_str());
}

int ScriptState::LoadBuffer(std::string_view text, const char* chunkName)
{
    const int status = CompileScript(state_, text, chunkName);
    if (status == LUA_ERRSYNTAX)
        FatalError("Load error\n%s", lua_tostring(state_, -1));
    return status;
}

int ScriptState::GetGlobalInt(const char* name) const
{
    const ScriptStackGuard guard(*this);
    return GetGlobal(name).ToInt();
}

Vector2 ScriptState::GetGlobalVector2(const char* name) const
{
    const ScriptStackGuard guard(*this);
    return GetGlobal(name).ToVector2();
}

Vector4 ScriptState::GetGlobalVector4(const char* name) const
{
    const ScriptStackGuard guard(*this);
    return GetGlobal(name).ToVector4();
}

ScriptValueRef ScriptState::NewTable()
{
    lua_newtable(state_);
    return {state_, lua_gettop(state_)};
}
