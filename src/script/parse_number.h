#pragma once

#include <charconv>
#include <cstdlib>
#include <cstring>

// Reads a number's text as the interpreter does. The C library would also accept "inf", "nan" and hexadecimal
// fractions, and a decimal comma in the user's locale. The interpreter reads "0x1F" itself if this stops at
// the x.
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
