#pragma once

#include <cstdint>

struct SDL_Keysym;

namespace platform
{
// The key codes that the game and its files use. Letters and digits are their own upper-case characters. Keys
// missing here have no code.
enum VirtualKey : uint8_t
{
    KEY_NONE = 0,
    KEY_BACKSPACE = 0x08,
    KEY_TAB = 0x09,
    KEY_CLEAR = 0x0C,
    KEY_RETURN = 0x0D,
    KEY_SHIFT = 0x10, // left and right share a code, here and below
    KEY_CONTROL = 0x11,
    KEY_ALT = 0x12,
    KEY_CAPS_LOCK = 0x14,
    KEY_ESCAPE = 0x1B,
    KEY_SPACE = 0x20,
    KEY_PAGE_UP = 0x21,
    KEY_PAGE_DOWN = 0x22,
    KEY_END = 0x23,
    KEY_HOME = 0x24,
    KEY_LEFT = 0x25,
    KEY_UP = 0x26,
    KEY_RIGHT = 0x27,
    KEY_DOWN = 0x28,
    KEY_INSERT = 0x2D,
    KEY_DELETE = 0x2E,
    KEY_NUMPAD_0 = 0x60, // to 9; without Num Lock these are the navigation keys
    KEY_MULTIPLY = 0x6A,
    KEY_ADD = 0x6B,
    KEY_SUBTRACT = 0x6D,
    KEY_DECIMAL = 0x6E,
    KEY_DIVIDE = 0x6F,
    KEY_F1 = 0x70, // to F12
    KEY_F12 = 0x7B,
};

// Letters follow the keyboard layout, all other keys their position.
uint8_t VirtualKeyOf(const SDL_Keysym& key);
} // namespace platform
