#pragma once

#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>
#include <variant>

// Texts for the screen are UTF-16. The game's narrow texts (names of players, files and devices) have one
// byte per character, with the same values.
std::u16string WidenText(std::string_view text);
std::string NarrowText(std::u16string_view text);

// For text from or to the outside. Malformed characters become U+FFFD.
std::u16string Utf8ToWide(std::string_view text);
std::string WideToUtf8(std::u16string_view text);

// For letters of every alphabet; other characters stay as they are.
char16_t UpperCase(char16_t character);
char16_t LowerCase(char16_t character);

// A value for FormatWide.
class WideArgument
{
public:
    WideArgument(std::integral auto value) : value_(static_cast<int64_t>(value)) {}
    WideArgument(std::floating_point auto value) : value_(static_cast<double>(value)) {}
    WideArgument(const char* text) : value_(std::string_view(text ? text : "")) {}
    WideArgument(const std::string& text) : value_(std::string_view(text)) {}
    WideArgument(const char16_t* text) : value_(std::u16string_view(text ? text : u"")) {}
    WideArgument(const std::u16string& text) : value_(std::u16string_view(text)) {}
    WideArgument(std::u16string_view text) : value_(text) {}

    // Writes the value in the given format: "%5.1f" without the percent sign.
    void Write(std::string_view conversion, std::u16string& out) const;

private:
    std::variant<int64_t, double, std::string_view, std::u16string_view> value_;
};

std::u16string FormatWideArguments(std::u16string_view format, const WideArgument* arguments, size_t count);

// Formats a text for the screen: %d %i %u %x %c %f %s %%, with flags, width and precision; %S is a narrow
// text. Formats come from translations and may be wrong, so each value is written by its own type, and
// conversions without a value stay in the text.
template <typename... Values> std::u16string FormatWide(std::u16string_view format, const Values&... values)
{
    if constexpr (sizeof...(values) == 0)
        return FormatWideArguments(format, nullptr, 0);
    else
    {
        const WideArgument arguments[] = {WideArgument(values)...};
        return FormatWideArguments(format, arguments, sizeof...(values));
    }
}
