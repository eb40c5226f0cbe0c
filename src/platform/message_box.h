#pragma once

#include <span>
#include <string>

namespace platform
{
// Prints the text to stderr. If there is a display, also shows it in a box and waits until that is closed.
void ShowError(const std::string& title, const std::string& text);

// Shows a question and returns the index of the button pressed, or 0 without a display or if the box is
// closed.
int AskBox(const std::string& title, const std::string& text, std::span<const char* const> buttons);
} // namespace platform
