#pragma once

#include "core/input_manager.h"

// While it lives, keys type text, and none that was pressed before. It leaves everything as it found it.
class TextInput
{
public:
    explicit TextInput(bool repeats)
        : types_(GetInputManager()->textInput), repeats_(GetInputManager()->repeatText)
    {
        InputManager& input = *GetInputManager();
        input.textInput = true;
        input.repeatText = repeats;
        input.ClearKeyEvents();
    }
    ~TextInput()
    {
        GetInputManager()->textInput = types_;
        GetInputManager()->repeatText = repeats_;
    }
    TextInput(const TextInput&) = delete;
    TextInput& operator=(const TextInput&) = delete;

private:
    const bool types_, repeats_;
};

// Keys that do not type, by their virtual-key codes
enum TypingKey : uint8_t
{
    TYPING_BACKSPACE = 8,
    TYPING_TAB = 9,
    TYPING_RETURN = 13,
    TYPING_SHIFT = 16,
    TYPING_CONTROL = 17,
    TYPING_ESCAPE = 27,
    TYPING_END = 35,
    TYPING_HOME = 36,
    TYPING_LEFT = 37,
    TYPING_UP = 38,
    TYPING_RIGHT = 39,
    TYPING_DOWN = 40,
    TYPING_DELETE = 46,
};
