#pragma once

#include <string>

class Controller;

// An input's name on the player's keyboard: STRG for CONTROL on a German one. Letters, buttons and axes have
// the same name everywhere.
std::u16string TranslateKeyName(const std::string& name);
// The name of the input bound to a control such as CONTROL_NITRO.
std::u16string NameOfControl(const Controller& controller, int control);
