#pragma once

#include <cstdint>

// Four characters that identify a part of a file.
constexpr uint32_t FourCc(const char (&text)[5])
{
    return static_cast<uint32_t>(text[0]) | static_cast<uint32_t>(text[1]) << 8 |
           static_cast<uint32_t>(text[2]) << 16 | static_cast<uint32_t>(text[3]) << 24;
}
