#pragma once

#include <string>

// What the player's keyboard calls an input: STRG for CONTROL. Letters, buttons and axes have one name
// everywhere.
std::u16string TranslateKeyName(const std::string& name);
