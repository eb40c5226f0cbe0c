#pragma once

#include "ui/window.h"

// Passes every key that reaches it to its script, as `onKeyPressed (self, 0, key, 0)`. The table `KeyCodes`
// names the keys.
class InputHandler : public Window
{
public:
    static constexpr const char* kScriptClass = "InputHandler";
    static std::span<const MethodTableEntry> Methods();

    InputHandler() : Window(INPUT_HANDLER) {}

    bool OnKey(int key) override;
    void CallScriptMethod(const char* name, int key) override;
};

void BindKeyCodes(lua_State* state);
