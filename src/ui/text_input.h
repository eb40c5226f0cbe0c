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
