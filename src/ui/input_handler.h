#pragma once

#include "ui/window.h"

// Hands all keys that reach it to its script: `onKeyPressed (self, 0, key, 0)`, where the key is one of the
// table `KeyCodes`.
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
