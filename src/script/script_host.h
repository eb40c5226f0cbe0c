#pragma once

#include "script/script_object.h"
#include "script/script_state.h"

#include <memory>
#include <string>

// Owns the one interpreter that lives long: menus and game-flow scripts run in it,
// and every part of the game binds its functions and classes to it with a
// ScriptBinding. Scripts know it as `host`.
class ScriptHost : public ScriptObject
{
public:
    static constexpr const char* kScriptClass = "host";

    // A new interpreter with the base script and all bindings; the one before is
    // closed. False when the memory did not suffice.
    bool Startup();

    // A race has no scripts: their memory is free until the next Startup.
    void Close() { state_.reset(); }

    // 0, or 4 for lack of memory. Errors in the script end the program.
    int RunFile(const std::string& path);
    int RunBuffer(std::string_view text, const char* chunkName);

    // Null before Startup and during a race.
    ScriptState* GetState() const { return state_.get(); }

private:
    int Run(int loadResult);

    std::unique_ptr<ScriptState> state_;
};

void AcquireScriptHost();
void ReleaseScriptHost();
// Null before the program's start has acquired it.
ScriptHost* GetScriptHost();
