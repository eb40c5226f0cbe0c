#pragma once

#include <functional>

class ScriptState;

// What a part of the game gives to the scripts of the host. Whoever binds has one as a member:
//
//   ScriptBinding scripts_{[this](ScriptState& scripts) { BindToScripts(scripts); }};
//
// It binds at once when the host has an interpreter, and again in each new one, in the order
// in which the bindings were made. Declare it after the members that it needs.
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
