#pragma once

// The interpreter's own headers, with the dialect's configuration.

#include "script/lua_config.h"

#include "lua.h"

#include "lauxlib.h"
#include "lualib.h"
