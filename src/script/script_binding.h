#pragma once

#include <functional>

class ScriptState;

// Binds a part of the game to the scripts of the host. Used as a member:
//
//   ScriptBinding scripts_{[this](ScriptState& scripts) { BindToScripts(scripts); }};
//
// It binds at once if the host has an interpreter, and again to each new one, in the order in which the
// bindings were created. Declare it after the members that it needs.
class ScriptBinding
{
public:
    using Function = std::function<void(ScriptState&)>;

    explicit ScriptBinding(Function bind);
    ~ScriptBinding();
    ScriptBinding(const ScriptBinding&) = delete;
    ScriptBinding& operator=(const ScriptBinding&) = delete;

    static void BindAll(ScriptState& scripts);

private:
    Function bind_;
};
