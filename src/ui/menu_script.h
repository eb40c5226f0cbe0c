#pragma once

#include <string_view>

// The functions with which scripts make menus of tables; most are fields of `wm`.
extern const std::string_view kMenuScript;
