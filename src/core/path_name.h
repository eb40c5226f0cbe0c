#pragma once

#include <string>
#include <string_view>

// Everything after the last slash or backslash, optionally in lower case.
std::string FileNameFromPath(std::string_view path, bool lowerCase = false);

// Only affects ASCII letters, whatever the locale.
std::string ToLower(std::string_view text);
bool EqualsIgnoringCase(std::string_view a, std::string_view b);
