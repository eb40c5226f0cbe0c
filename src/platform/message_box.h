#pragma once

#include <span>
#include <string>

namespace platform
{
// Shows a box with one button and waits until it is closed. Does nothing without a display.
void ShowErrorBox(const std::string& title, const std::string& text);

// Shows a question and returns the index of the button pressed, or 0 without a display or if the box is
// closed.
int AskBox(const std::string& title, const std::string& text, std::span<const char* const> buttons);
} // namespace platform
