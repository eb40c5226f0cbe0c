#pragma once

#include <cstdint>

namespace platform
{
// What the window and the keyboard tell the game. When the window loses the keyboard,
// every key that is down comes up.
struct Event
{
    enum class Kind
    {
        KeyDown,
        KeyUp,
        Text, // a character that came without a key of its own
        WindowShown,
        WindowUncovered, // what stood in it may be gone
        WindowHidden,    // minimised
        Close,
    };

    Kind kind;
    uint8_t key = 0;        // virtual-key code; 0 for keys that have none
    bool repeat = false;    // the key was down already
    char16_t character = 0; // what the key typed, or 0
};

// Takes the next event. False when there is none.
bool PollEvent(Event& event);

// Sleeps until there is something to poll.
void WaitForEvent();

// The mouse cursor above the game's windows.
void ShowCursor(bool show);
} // namespace platform
