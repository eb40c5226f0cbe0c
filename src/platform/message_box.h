#pragma once

#include <span>
#include <string>

namespace platform
{
// Shows a box with one button and waits for it. Does nothing without a display.
void ShowErrorBox(const std::string& title, const std::string& text);

// Asks with the given buttons and gives the index of the one pressed; the first
// without a display or when the box is closed.
int AskBox(const std::string& title, const std::string& text, std::span<const char* const> buttons);
} // namespace platform
