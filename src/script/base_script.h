#pragma once

#include <string_view>

// What every menu and game-flow script finds: `Queue`, `Sandbox`, `enum`, `LOG`,
// `ERROR`, `TRUE` and `FALSE`.
extern const std::string_view kBaseScript;
