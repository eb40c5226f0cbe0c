#pragma once

#include <string_view>

// Script functions that build menus from tables; most are fields of `wm`.
extern const std::string_view kMenuScript;
