#include "frontend/input_scripts.h"

#include "app/key_names.h"
#include "app/phrases.h"
#include "app/translator.h"
#include "core/input_manager.h"
#include "core/wide_text.h"
#include "script/class_bind.h"

namespace
{
bool isBinding = false;

// Scripts only count connected controllers, so those come first.
Controller* FindController(int number)
{
    const InputManager& input = *GetInputManager();
    for (const bool isConnected : {true, false})
        for (int i = 0; i < input.GetControllerCount(); ++i)
            if (input.GetController(i)->IsConnected() == isConnected && number-- == 0)
                return input.GetController(i);
    return nullptr;
}

// Raises a script error if there is no such controller.
Controller& Need(lua_State* state, int number)
{
    Controller* controller = FindController(number);
    if (!controller)
        luaL_error(state, "expected one of %d controllers, got %d", GetInputManager()->GetControllerCount(),
                   number);
    return *controller;
}

// The controller that last pressed a key in a menu.
int GetTouchedController()
{
    const InputManager& input = *GetInputManager();
    const Controller* touched = input.GetController(input.lastAnsweringController);
    int number = 0;
    while (number < input.GetControllerCount() && FindController(number) != touched)
        ++number;
    return number < input.GetControllerCount() ? number : 0;
}

// For all of them: numbers change when a controller is unplugged while it waits for its new key.
void EndBinding()
{
    for (int i = 0; i < GetInputManager()->GetControllerCount(); ++i)
        GetInputManager()->GetController(i)->EndCapture();
    isBinding = false;
}

std::u16string GetControllerName(lua_State* state, int number)
{
    constexpr size_t kLongest = 15, kShortened = 12;
    const std::u16string name = Utf8ToWide(Need(state, number).GetName());
    if (name == u"Keyboard")
        return Translator::Lookup(PHRASE_KEYBOARD);
    return name.size() > kLongest ? name.substr(0, kShortened) + u"..." : name;
}

const MethodTableEntry kFunctions[] = {
    Method<[](lua_State* state, int number) { return static_cast<int>(Need(state, number).GetType()); }>(
        "GetControllerType"),
    Method<[] { return GetInputManager()->CountConnectedControllers(); }>("GetNumControllers"),
    Method<GetControllerName>("GetControllerName"),
    Method<GetTouchedController>("GetTouchedController"),
    Method<[](lua_State* state, int number) { return GuidToHex(Need(state, number).GetGuid()); }>(
        "GetControllerGuid"),
    Method<[](lua_State* state, int number) { return Need(state, number).HasForceFeedback(); }>(
        "GetControllerFeedback"),
    Method<[](lua_State* state, int number, int row)
           { return TranslateKeyName(Need(state, number).GetBindingName(row)); }>("GetButtonName"),

    Method<[](lua_State* state, int number, int row)
           {
               Need(state, number).BeginCapture(row);
               isBinding = true;
           }>("RemapBegin"),
    Method<[](lua_State* state, int number) { return static_cast<int>(Need(state, number).Capture()); }>(
        "Remap"),
    Method<EndBinding>("RemapEnd"),

    Method<[](lua_State* state, int number) { return Need(state, number).GetSensitivity(); }>(
        "GetSensitivity"),
    Method<[](lua_State* state, int number, int percent) { Need(state, number).SetSensitivity(percent); }>(
        "SetSensitivity"),
    Method<[](lua_State* state, int number) { return Need(state, number).GetDeadZone(); }>("GetDeadZone"),
    Method<[](lua_State* state, int number, int percent) { Need(state, number).SetDeadZone(percent); }>(
        "SetDeadZone"),

    Method<[](lua_State* state, int number) { Need(state, number).LoadActionMap(); }>("LoadActionMap"),
    Method<[](lua_State* state, int number) { Need(state, number).SaveActionMap(); }>("SaveActionMap"),
    Method<[](lua_State* state, int number) { Need(state, number).SetDefaultBindings(); }>("ResetActionMap"),
};

constexpr ScriptConstant kConstants[] = {
    {"CONTROLLER_TYPE_NONE", CONTROLLER_TYPE_NONE},
    {"CONTROLLER_TYPE_GAMEPAD", CONTROLLER_TYPE_GAMEPAD},
    {"CONTROLLER_TYPE_KEYBOARD", CONTROLLER_TYPE_KEYBOARD},
    {"CONTROLLER_TYPE_WHEEL", CONTROLLER_TYPE_WHEEL},
    {"CONTROLLER_TYPE_JOYSTICK", CONTROLLER_TYPE_JOYSTICK},

    {"CONTROLLER_BUTTON_A", CONTROLLER_BUTTON_A},
    {"CONTROLLER_BUTTON_B", CONTROLLER_BUTTON_B},
    {"CONTROLLER_BUTTON_X", CONTROLLER_BUTTON_X},
    {"CONTROLLER_BUTTON_Y", CONTROLLER_BUTTON_Y},
    {"CONTROLLER_BUTTON_EXTRA1", CONTROLLER_BUTTON_EXTRA1},
    {"CONTROLLER_BUTTON_EXTRA2", CONTROLLER_BUTTON_EXTRA2},
    {"CONTROLLER_BUTTON_EXTRA3", CONTROLLER_BUTTON_EXTRA3},
    {"CONTROLLER_BUTTON_EXTRA4", CONTROLLER_BUTTON_EXTRA4},
    {"CONTROLLER_BUTTON_UP", CONTROLLER_BUTTON_UP},
    {"CONTROLLER_BUTTON_DOWN", CONTROLLER_BUTTON_DOWN},
    {"CONTROLLER_BUTTON_LEFT", CONTROLLER_BUTTON_LEFT},
    {"CONTROLLER_BUTTON_RIGHT", CONTROLLER_BUTTON_RIGHT},
    {"CONTROLLER_BUTTON_START", CONTROLLER_BUTTON_START},
    {"CONTROLLER_BUTTON_SELECT", CONTROLLER_BUTTON_SELECT},
    {"CONTROLLER_BUTTON_LEFT_TRIGGER", CONTROLLER_BUTTON_LEFT_TRIGGER},
    {"CONTROLLER_BUTTON_RIGHT_TRIGGER", CONTROLLER_BUTTON_RIGHT_TRIGGER},
    {"CONTROLLER_RIGHT_STICK", 20},

    {"CONTROLLER_REMAP_DONE", CONTROLLER_REMAP_DONE},
    {"CONTROLLER_REMAP_ERROR", CONTROLLER_REMAP_ERROR},
    {"CONTROLLER_REMAP_PENDING", CONTROLLER_REMAP_PENDING},
};
} // namespace

void BindInputToScripts(lua_State* state)
{
    isBinding = false;
    SetFunctions(state, "Input", kFunctions);
    SetConstants(state, "Input", kConstants);
}

bool IsKeyBeingBound()
{
    return isBinding;
}
