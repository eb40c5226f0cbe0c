#include "ui/keyboard_layout.h"

#include <algorithm>
#include <string>

namespace
{
constexpr char16_t kBlank = 1; // a column without a key

// At the ends of the last three rows of letters, by mode.
constexpr char16_t kExtraKeys[][3] = {
    {KeyboardLayout::KEY_ACCENTS, kBlank, KeyboardLayout::KEY_SPACE},
    {kBlank, KeyboardLayout::KEY_LOWER_CASE, KeyboardLayout::KEY_SPACE},
    {KeyboardLayout::KEY_SYMBOLS, KeyboardLayout::KEY_LOWER_CASE, u'@'},
    {KeyboardLayout::KEY_SYMBOLS, KeyboardLayout::KEY_LOWER_CASE, u'@'},
    {KeyboardLayout::KEY_SYMBOLS, KeyboardLayout::KEY_LOWER_CASE, KeyboardLayout::KEY_SPACE},
    {KeyboardLayout::KEY_ACCENTS, kBlank, KeyboardLayout::KEY_SPACE},
};
} // namespace

KeyboardLayout::KeyboardLayout(Page page, Mode mode)
    : page_(page), mode_(std::clamp<int>(mode, 0, std::size(kExtraKeys) - 1) == mode ? mode : MODE_NORMAL)
{
    const auto row = [](std::u16string keys, std::initializer_list<char16_t> more)
    { return keys.append(more); };
    const auto& extra = kExtraKeys[mode_];
    switch (page_)
    {
    case LETTERS:
        SetRow(0, row(u"1234567890", {KEY_DELETE}));
        SetRow(1, row(u"ABCDEFGHIJ", {extra[0]}));
        SetRow(2, row(u"KLMNOPQRST", {extra[1]}));
        SetRow(3, row(u"UVWXYZ.-", {extra[2], KEY_DONE}));
        break;
    case SYMBOLS:
        SetRow(0, row(u"1234567890", {KEY_DELETE}));
        SetRow(1, row(u"()&_^%/[]$", {KEY_LETTERS}));
        SetRow(2, u"'\"?*<>-=`{");
        SetRow(3, row(u"}|~.,;:+", {kBlank, u'@', KEY_DONE}));
        break;
    case ACCENTS:
        SetRow(0, row(u"ÀÁÂÃÄÅÆÇÈÉ", {KEY_DELETE}));
        SetRow(1, row(u"ÊËÌÍÎÏÑÒÓÔ", {KEY_LETTERS}));
        SetRow(2, u"ÕÖØÙÚÛÜÝß");
        SetRow(3, row(std::u16string(8, kBlank), {KEY_SPACE, KEY_DONE}));
        break;
    }
}

void KeyboardLayout::SetRow(int row, std::u16string_view keys)
{
    int column = 0;
    for (const char16_t key : keys)
    {
        if (key != kBlank)
            keys_[row][column] = key;
        column += WidthOf(key);
    }
}

int KeyboardLayout::WidthOf(char16_t key) const
{
    return key >= KEY_SYMBOLS || (key == u'@' && page_ != SYMBOLS) ? 2 : 1;
}

bool KeyboardLayout::IsDisabled(char16_t key, std::u16string_view text) const
{
    if (mode_ == MODE_NICKNAME && text.empty())
        return std::u16string_view(u"0123456789@:+").find(key) != std::u16string_view::npos;
    return mode_ == MODE_EMAIL && page_ == SYMBOLS && key == u'@' &&
           text.find(key) != std::u16string_view::npos;
}

KeyboardLayout::Place KeyboardLayout::Beside(Place place, int step) const
{
    do
        place.column = (place.column + step + kColumns) % kColumns;
    while (!At(place.row, place.column));
    return place;
}

KeyboardLayout::Place KeyboardLayout::Above(Place place) const
{
    place.row = (place.row + kRows - 1) % kRows;
    if (At(place.row, place.column))
        return place;
    if (place.row > 0 && At(place.row - 1, place.column))
        return {place.row - 1, place.column};
    return Beside(place, -1);
}

KeyboardLayout::Place KeyboardLayout::Below(Place place) const
{
    place.row = (place.row + 1) % kRows;
    if (page_ == ACCENTS && place.row == kRows - 1 && place.column < 8) // nothing but a gap
        place.row = 0;
    if (At(place.row, place.column))
        return place;
    if (place.row + 1 < kRows && At(place.row + 1, place.column))
        return {place.row + 1, place.column};
    return Beside(place, -1);
}
