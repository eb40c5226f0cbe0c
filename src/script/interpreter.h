#pragma once

// The interpreter's own headers, seen with the dialect's configuration.

#include "script/lua_config.h"

#include "lua.h"

#include "lauxlib.h"
#include "lualib.h"
