#pragma once

#include <cstdlib>

// How many of something a test does; an environment variable can ask for more: `RACES=50 test_content`.
inline int Asked(const char* variable, int usual)
{
    const char* value = std::getenv(variable);
    return value ? std::atoi(value) : usual;
}
