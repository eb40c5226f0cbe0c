#pragma once

#include "script/script_object.h"
#include "script/script_state.h"

#include <memory>
#include <string>

// Owns the interpreter for menus and game-flow scripts. All parts of the game bind their functions and
// classes to it with a ScriptBinding. Scripts know it as `host`.
class ScriptHost : public ScriptObject
{
public:
    static constexpr const char* kScriptClass = "host";

    // Replaces the interpreter with a new one that has the base script and all bindings. False if memory runs
    // out.
    bool Startup();

    // A race has no scripts. This frees their memory until the next Startup.
    void Close() { state_.reset(); }

    // 0, or 4 if memory runs out. Errors in the script end the program.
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
// Null until the program has created it at the start.
ScriptHost* GetScriptHost();
