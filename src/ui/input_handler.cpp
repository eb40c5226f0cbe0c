#include "ui/input_handler.h"

#include "core/input_manager.h"

#include <string_view>

std::span<const MethodTableEntry> InputHandler::Methods()
{
    static const MethodTableEntry methods[] = {
        // Controllers count from 1.
        Method<[](InputHandler&, int controller) { return GetInputManager()->IsConnected(controller - 1); }>(
            "IsControllerConnected"),
    };
    return methods;
}

bool InputHandler::OnKey(int key)
{
    PostToScript("onKeyPressed", key);
    return true;
}

// The zeros are the kind of key and how far it is pressed; menus have only one kind, and it is all or
// nothing.
void InputHandler::CallScriptMethod(const char* name, int key)
{
    if (std::string_view(name) == "onKeyPressed")
        TellScript(name, 0, key, 0);
    else
        Window::CallScriptMethod(name, key);
}

void BindKeyCodes(lua_State* state)
{
    constexpr ScriptConstant kCodes[] = {
        {"BUTTON_A", CONTROLLER_BUTTON_A},
        {"BUTTON_B", CONTROLLER_BUTTON_B},
        {"BUTTON_X", CONTROLLER_BUTTON_X},
        {"BUTTON_Y", CONTROLLER_BUTTON_Y},
        {"BUTTON_EXTRA1", CONTROLLER_BUTTON_EXTRA1},
        {"BUTTON_EXTRA2", CONTROLLER_BUTTON_EXTRA2},
        {"BUTTON_EXTRA3", CONTROLLER_BUTTON_EXTRA3},
        {"BUTTON_EXTRA4", CONTROLLER_BUTTON_EXTRA4},
        {"BUTTON_START", CONTROLLER_BUTTON_START},
        {"BUTTON_SELECT", CONTROLLER_BUTTON_SELECT},
        {"BUTTON_UP", CONTROLLER_BUTTON_UP},
        {"BUTTON_DOWN", CONTROLLER_BUTTON_DOWN},
        {"BUTTON_LEFT", CONTROLLER_BUTTON_LEFT},
        {"BUTTON_RIGHT", CONTROLLER_BUTTON_RIGHT},
        {"BUTTON_DIGITAL_UP", CONTROLLER_BUTTON_DIGITAL_UP},
        {"BUTTON_DIGITAL_DOWN", CONTROLLER_BUTTON_DIGITAL_DOWN},
        {"BUTTON_DIGITAL_LEFT", CONTROLLER_BUTTON_DIGITAL_LEFT},
        {"BUTTON_DIGITAL_RIGHT", CONTROLLER_BUTTON_DIGITAL_RIGHT},
        {"BUTTON_LEFT_TRIGGER", CONTROLLER_BUTTON_LEFT_TRIGGER},
        {"BUTTON_RIGHT_TRIGGER", CONTROLLER_BUTTON_RIGHT_TRIGGER},
    };
    SetConstants(state, "KeyCodes", kCodes);
}
