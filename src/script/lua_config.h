#pragma once

// The script dialect: numbers are single-precision floats that convert to text
// with five digits, and a call may use 2048 stack slots.

#include "luaconf.h"

#undef LUA_NUMBER
#undef LUAI_UACNUMBER
#undef LUA_NUMBER_FMT
#undef LUAI_MAXCSTACK
#define LUA_NUMBER float
#define LUAI_UACNUMBER double
#define LUA_NUMBER_FMT "%.5g"
#define LUAI_MAXCSTACK 2048
