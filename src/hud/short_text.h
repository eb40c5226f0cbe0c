#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <cstdlib>
#include <string_view>

// Text for the HUD, rebuilt each frame without allocating.
class ShortText
{
public:
    // Pads with zeros to at least this many digits.
    ShortText& Number(int value, int digits = 1)
    {
        std::array<char16_t, 16> written;
        size_t first = written.size();
        for (int64_t rest = std::abs(static_cast<int64_t>(value)); rest > 0 || digits > 0;
             rest /= 10, --digits)
            written[--first] = static_cast<char16_t>(u'0' + rest % 10);
        if (value < 0)
            Add(u"-");
        Add({written.data() + first, written.size() - first});
        return *this;
    }
    ShortText& Add(std::u16string_view text)
    {
        for (const char16_t letter : text.substr(0, text_.size() - length_))
            text_[length_++] = letter;
        return *this;
    }
    operator std::u16string_view() const { return {text_.data(), length_}; }

private:
    std::array<char16_t, 64> text_;
    size_t length_ = 0;
};
