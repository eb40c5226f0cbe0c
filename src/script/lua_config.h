#pragma once

// The script dialect: numbers are single-precision floats that convert to text with five digits, and a call
// may use 2048 stack slots.

#include "luaconf.h"

#undef LUA_NUMBER
#undef LUAI_UACNUMBER
#undef LUA_NUMBER_FMT
#undef LUAI_MAXCSTACK
#undef lua_str2number
#define LUA_NUMBER float
#define LUAI_UACNUMBER double
#define LUA_NUMBER_FMT "%.5g"
#define LUAI_MAXCSTACK 2048
#define lua_str2number(text, end) ParseScriptNumber((text), (end))

// A protected call catches only the interpreter's own errors, and lets our exceptions pass.
#undef LUAI_TRY
#define LUAI_TRY(L, c, a)                                                                                    \
    try                                                                                                      \
    {                                                                                                        \
        a                                                                                                    \
    }                                                                                                        \
    catch (struct lua_longjmp*)                                                                              \
    {                                                                                                        \
        if ((c)->status == 0)                                                                                \
            (c)->status = -1;                                                                                \
    }
