#pragma once

#include <string>
#include <string_view>

// What follows the last separator of either kind; lower case when asked.
std::string FileNameFromPath(std::string_view path, bool lowerCase = false);

// ASCII letters only, whatever the locale.
std::string ToLower(std::string_view text);
bool EqualsIgnoringCase(std::string_view a, std::string_view b);
