#pragma once

#include <cstdarg>
#include <string>

// Formats like printf. For texts on screen use FormatWide (core/wide_text.h).
std::string FormatText(const char* format, ...) __attribute__((format(printf, 1, 2)));
std::string FormatTextV(const char* format, va_list arguments) __attribute__((format(printf, 1, 0)));
