#pragma once

#include <string_view>

// Globals for all menu and game-flow scripts: `Queue`, `Sandbox`, `enum`, `LOG`, `ERROR`, `TRUE` and `FALSE`.
extern const std::string_view kBaseScript;
