#pragma once

#include <string>

class Controller;

// What the player's keyboard calls an input: STRG for CONTROL. Letters, buttons and axes have one name
// everywhere.
std::u16string TranslateKeyName(const std::string& name);
// Of the input that does this on the controller: CONTROL_NITRO.
std::u16string NameOfControl(const Controller& controller, int control);
