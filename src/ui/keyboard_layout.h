#pragma once

#include <array>
#include <string_view>

// The keys of the on-screen keyboard: 4 rows of 12 columns, some keys two columns wide.
class KeyboardLayout
{
public:
    static constexpr int kRows = 4, kColumns = 12;

    // What is being typed, which decides the keys on offer.
    enum Mode
    {
        MODE_NORMAL,
        MODE_GAMERTAG,
        MODE_EMAIL,
        MODE_NICKNAME,
        MODE_PASSWORD,
        MODE_CHEAT_CODES,
    };
    enum Page
    {
        LETTERS,
        SYMBOLS,
        ACCENTS,
    };
    // Keys that type a character have that character's code.
    enum Key : char16_t
    {
        KEY_NONE = 0, // also the second column of a wide key
        KEY_SYMBOLS = 0x1001,
        KEY_LETTERS,
        KEY_ACCENTS,
        KEY_DELETE = 0x1006,
        KEY_SPACE,
        KEY_DONE,
        KEY_LOWER_CASE,
    };

    KeyboardLayout(Page page, Mode mode);

    char16_t At(int row, int column) const { return keys_[row][column]; }
    int WidthOf(char16_t key) const; // columns
    // For characters that a name must not start with, and a second "@" in an address.
    bool IsDisabled(char16_t key, std::u16string_view text) const;

    struct Place
    {
        int row = 3, column = 10; // DONE
    };
    // Where an arrow key leads. Wraps round the edges and skips gaps.
    Place Beside(Place place, int step) const;
    Place Above(Place place) const;
    Place Below(Place place) const;

private:
    void SetRow(int row, std::u16string_view keys);

    Page page_;
    Mode mode_;
    std::array<std::array<char16_t, kColumns>, kRows> keys_{};
};
