#include "script/script_state.h"

#include "core/bin_heap.h"
#include "core/fatal_error.h"
#include "core/file.h"
#include "script/dialect.h"
#include "script/script_error.h"
#include "script/script_libraries.h"

namespace
{
// All interpreters share one heap. They only run on the game's thread.
void* ScriptAlloc(void*, void* memory, size_t, size_t newSize)
{
    static BinHeap& heap = *new BinHeap(8 << 20);
    return heap.Realloc(memory, newSize);
}
} // namespace

ScriptState::ScriptState(const char* name)
    : state_(lua_newstate(ScriptAlloc, this)), owned_(state_, lua_close)
{
    if (!state_)
        FatalError("Out of memory for the script state \"%s\"", name);
    lua_atpanic(state_, ScriptPanic);
    // Loaders are short-lived and menus run every frame: collect garbage early and in small steps.
    lua_gc(state_, LUA_GCSETPAUSE, 120);
    lua_gc(state_, LUA_GCSETSTEPMUL, 300);
    lua_gc(state_, LUA_GCRESTART, 0);
    OpenScriptLibraries(state_);
}

std::weak_ptr<lua_State> ScriptState::OwnerOf(lua_State* state)
{
    void* owner = nullptr; // passed by the constructor as the allocator's data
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
    // Values missing from a partly read file would count as zeros.
    if (LoadFile(path, openFlags) != 0)
        FatalError("Load error\n%s: %s", path.c_str(), lua_tostring(state_, -1));
    CallScript(state_, 0, 0);
}

int ScriptState::LoadFile(const std::string& path, uint32_t openFlags)
{
    RememberScriptFile(state_, path);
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
