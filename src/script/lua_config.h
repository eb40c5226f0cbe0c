#pragma once

// The script dialect: numbers are single-precision floats that convert to text
// with five digits, and a call may use 2048 stack slots.

#include "luaconf.h"

#include <charconv>
#include <cstdlib>
#include <cstring>

// The C library would also take "inf", "nan" and hexadecimal fractions, and a
// comma where the user's language has one. The interpreter reads "0x1F" itself
// when this stops at the x.
inline double ParseScriptNumber(const char* text, char** end)
{
    const char* start = text + std::strspn(text, " \t\n\v\f\r");
    const char* digits = start + (*start == '+' || *start == '-');
    *end = const_cast<char*>(text);
    if ((*digits < '0' || *digits > '9') && *digits != '.')
        return 0.0;
    double value = 0.0;
    const auto [stop, error] = std::from_chars(digits, digits + std::strlen(digits), value);
    if (error == std::errc::invalid_argument)
        return 0.0;
    *end = const_cast<char*>(stop);
    if (error == std::errc::result_out_of_range)
        value = std::strtod(digits, nullptr); // infinity or zero
    return *start == '-' ? -value : value;
}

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

// Only the interpreter's own errors end a protected call; an exception of ours
// goes on through it.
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
