#pragma once

#include <cstdlib>

// How much a test shall do, where whoever starts it may ask for more: `RACES=50 test_content`.
inline int Asked(const char* variable, int usual)
{
    const char* value = std::getenv(variable);
    return value ? std::atoi(value) : usual;
}
