#include "core/wide_text.h"

#include "core/format_text.h"

#include <algorithm>
#include <clocale>
#include <cwctype>

namespace
{
constexpr char32_t kReplacement = 0xFFFD;

// Knows every alphabet, whatever the system's language. Null if the C library lacks it.
const locale_t kAlphabets = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);

bool IsHighSurrogate(char16_t unit)
{
    return unit >= 0xD800 && unit < 0xDC00;
}
bool IsLowSurrogate(char16_t unit)
{
    return unit >= 0xDC00 && unit < 0xE000;
}

// Reads one character and advances past it, or past a single byte if it is malformed.
char32_t TakeUtf8(std::string_view& text)
{
    const auto byte = [&](size_t i) { return static_cast<unsigned char>(text[i]); };
    const unsigned char first = byte(0);
    const size_t length = first < 0x80 ? 1 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4;
    constexpr char32_t kSmallest[] = {0, 0, 0x80, 0x800, 0x10000};

    char32_t character = length == 1 ? first : first & (0x7F >> length);
    bool good = length <= text.size() && (length == 1 || (first >= 0xC0 && first < 0xF8));
    for (size_t i = 1; good && i < length; ++i)
    {
        good = (byte(i) & 0xC0) == 0x80;
        character = character << 6 | (byte(i) & 0x3F);
    }
    good = good && character >= kSmallest[length] && character <= 0x10FFFF &&
           (character < 0xD800 || character >= 0xE000);
    text.remove_prefix(good ? length : 1);
    return good ? character : kReplacement;
}

void AppendUtf8(std::string& out, char32_t character)
{
    const auto tail = [&](int shift) { return static_cast<char>(0x80 | ((character >> shift) & 0x3F)); };
    if (character < 0x80)
        out += static_cast<char>(character);
    else if (character < 0x800)
        out += {static_cast<char>(0xC0 | character >> 6), tail(0)};
    else if (character < 0x10000)
        out += {static_cast<char>(0xE0 | character >> 12), tail(6), tail(0)};
    else
        out += {static_cast<char>(0xF0 | character >> 18), tail(12), tail(6), tail(0)};
}

void AppendAscii(std::u16string& out, const std::string& text)
{
    out.append(text.begin(), text.end());
}

// The parts of "-05.1f". Widths are limited to what fits on a screen, since they may come from a translated
// text.
struct Conversion
{
    std::string flags;
    int width = 0;
    int precision = -1;
    char kind = 0;

    explicit Conversion(std::string_view text)
    {
        size_t i = std::min(text.find_first_not_of("-+ #0"), text.size());
        flags = text.substr(0, i);
        width = ReadNumber(text, i);
        if (i < text.size() && text[i] == '.')
            precision = ReadNumber(text, ++i);
        kind = text.back();
    }

    std::string ForPrintf(const char* type) const
    {
        std::string format = "%" + flags + (width ? std::to_string(width) : "");
        if (precision >= 0)
            format += "." + std::to_string(precision);
        return format + type;
    }

private:
    static int ReadNumber(std::string_view text, size_t& i)
    {
        int number = 0;
        for (; i < text.size() && text[i] >= '0' && text[i] <= '9'; ++i)
            number = std::min(number * 10 + text[i] - '0', 256);
        return number;
    }
};

void AppendPadded(std::u16string& out, std::u16string_view text, const Conversion& conversion)
{
    if (conversion.precision >= 0)
        text = text.substr(0, conversion.precision);
    const size_t padding = std::max<size_t>(conversion.width, text.size()) - text.size();
    const bool left = conversion.flags.find('-') != std::string::npos;
    out.append(left ? 0 : padding, u' ').append(text).append(left ? padding : 0, u' ');
}

void AppendNumber(std::u16string& out, int64_t value, const Conversion& conversion)
{
    switch (conversion.kind)
    {
    case 'c':
        return AppendPadded(out, std::u16string(1, static_cast<char16_t>(value)), conversion);
    case 'f':
        return AppendAscii(out, FormatText(conversion.ForPrintf("f").c_str(), static_cast<double>(value)));
    case 'u':
    case 'x': // numbers in the game have 32 bits
        return AppendAscii(out, FormatText(conversion.ForPrintf(conversion.kind == 'u' ? "u" : "x").c_str(),
                                           static_cast<uint32_t>(value)));
    default:
        return AppendAscii(out,
                           FormatText(conversion.ForPrintf("lld").c_str(), static_cast<long long>(value)));
    }
}
} // namespace

std::u16string WidenText(std::string_view text)
{
    std::u16string wide(text.size(), u'\0');
    std::transform(text.begin(), text.end(), wide.begin(),
                   [](char c) { return static_cast<unsigned char>(c); });
    return wide;
}

std::string NarrowText(std::u16string_view text)
{
    std::string narrow(text.size(), '\0');
    std::transform(text.begin(), text.end(), narrow.begin(),
                   [](char16_t unit) { return static_cast<char>(unit); });
    return narrow;
}

std::u16string Utf8ToWide(std::string_view text)
{
    std::u16string wide;
    while (!text.empty())
    {
        const char32_t character = TakeUtf8(text);
        if (character >= 0x10000)
            wide += {static_cast<char16_t>(0xD800 + ((character - 0x10000) >> 10)),
                     static_cast<char16_t>(0xDC00 + (character & 0x3FF))};
        else
            wide += static_cast<char16_t>(character);
    }
    return wide;
}

std::string WideToUtf8(std::u16string_view text)
{
    std::string out;
    for (size_t i = 0; i < text.size(); ++i)
    {
        char32_t character = text[i];
        if (IsHighSurrogate(text[i]) && i + 1 < text.size() && IsLowSurrogate(text[i + 1]))
            character = 0x10000 + ((character - 0xD800) << 10) + (text[++i] - 0xDC00);
        else if (IsHighSurrogate(text[i]) || IsLowSurrogate(text[i]))
            character = kReplacement;
        AppendUtf8(out, character);
    }
    return out;
}

char16_t UpperCase(char16_t character)
{
    return static_cast<char16_t>(kAlphabets ? towupper_l(character, kAlphabets) : towupper(character));
}

char16_t LowerCase(char16_t character)
{
    return static_cast<char16_t>(kAlphabets ? towlower_l(character, kAlphabets) : towlower(character));
}

void WideArgument::Write(std::string_view text, std::u16string& out) const
{
    const Conversion conversion(text);
    if (const auto* integer = std::get_if<int64_t>(&value_))
        AppendNumber(out, *integer, conversion);
    else if (const auto* real = std::get_if<double>(&value_))
    {
        if (conversion.kind == 'f')
            AppendAscii(out, FormatText(conversion.ForPrintf("f").c_str(), *real));
        else
            AppendNumber(out, static_cast<int64_t>(std::clamp(*real, -9e18, 9e18)), conversion);
    }
    else if (const auto* narrow = std::get_if<std::string_view>(&value_))
        AppendPadded(out, WidenText(*narrow), conversion);
    else
        AppendPadded(out, std::get<std::u16string_view>(value_), conversion);
}

std::u16string FormatWideArguments(std::u16string_view format, const WideArgument* arguments, size_t count)
{
    std::u16string out;
    while (!format.empty())
    {
        const size_t percent = std::min(format.find(u'%'), format.size());
        out.append(format.substr(0, percent));
        format.remove_prefix(percent);
        const size_t kind = format.find_first_not_of(u"-+ #0123456789.", 1);
        if (kind == std::u16string_view::npos)
            return out.append(format); // the end, or a percent sign without a letter

        const std::u16string_view conversion = format.substr(1, kind);
        format.remove_prefix(kind + 1);
        if (conversion == u"%")
            out += u'%';
        else if (count > 0 && std::u16string_view(u"diuxcfsS").find(conversion.back()) != conversion.npos)
        {
            (arguments++)->Write(NarrowText(conversion), out);
            --count;
        }
        else
            out.append(u"%").append(conversion);
    }
    return out;
}
