#include "writers/source_cursor.h"

#include "core/fatal_error.h"
#include "core/format_text.h"

#include <algorithm>
#include <charconv>
#include <cstdarg>

namespace
{
constexpr std::string_view kPunctuation = "{}:=,;\"#";
constexpr std::string_view kHexDigits = "0123456789abcdefABCDEF";
constexpr size_t kColorLength = 9; // "#aarrggbb"

bool EndsWord(char c)
{
    return static_cast<unsigned char>(c) <= ' ' || kPunctuation.find(c) != std::string_view::npos;
}

std::string_view FirstWord(std::string_view text)
{
    return text.substr(0, std::find_if(text.begin(), text.end(), EndsWord) - text.begin());
}
} // namespace

void SourceCursor::SkipSpaces()
{
    while (Next() == ' ' || Next() == '\t' || Next() == '\r' || (Next() == '#' && !AtColor()))
        text_.remove_prefix(Next() == '#' ? std::min(text_.find('\n'), text_.size()) : 1);
}

void SourceCursor::SkipLines()
{
    SkipSpaces();
    while (Accept('\n'))
    {
        ++line_;
        SkipSpaces();
    }
}

bool SourceCursor::AtColor() const
{
    const std::string_view digits = text_.substr(1, kColorLength - 1);
    return text_.size() >= kColorLength && digits.find_first_not_of(kHexDigits) == std::string_view::npos &&
           FirstWord(text_.substr(kColorLength)).empty();
}

bool SourceCursor::Accept(char c)
{
    if (AtEnd() || Next() != c)
        return false;
    text_.remove_prefix(1);
    return true;
}

void SourceCursor::Expect(char c)
{
    if (!Accept(c))
        Refuse("expected '%c', got %s", c, Got().c_str());
}

std::string SourceCursor::Word(const char* what)
{
    const std::string_view word = FirstWord(text_);
    if (word.empty())
        Refuse("expected %s, got %s", what, Got().c_str());
    text_.remove_prefix(word.size());
    return std::string(word);
}

std::string SourceCursor::QuotedText()
{
    if (Next() != '"')
        Refuse("expected a text in quotes, got %s", Got().c_str());
    text_.remove_prefix(1);
    std::string text;
    while (!Accept('"'))
    {
        if (AtEnd() || Next() == '\n')
            Refuse("the text \"%s has no closing quote", text.c_str());
        const bool isEscaped = Accept('\\') && !AtEnd();
        text += isEscaped && Next() == 'n' ? '\n' : Next();
        text_.remove_prefix(1);
    }
    return text;
}

long long SourceCursor::Integer(long long lowest, long long highest)
{
    const std::string_view word = FirstWord(text_);
    long long value = 0;
    const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), value);
    if (error != std::errc() || end != word.data() + word.size() || value < lowest || value > highest)
        Refuse("expected a whole number from %lld to %lld, got %s", lowest, highest, Got().c_str());
    text_.remove_prefix(word.size());
    return value;
}

float SourceCursor::Number()
{
    const std::string_view word = FirstWord(text_);
    float value = 0.0f;
    const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), value);
    if (error != std::errc() || end != word.data() + word.size())
        Refuse("expected a number, got %s", Got().c_str());
    text_.remove_prefix(word.size());
    return value;
}

unsigned SourceCursor::Color()
{
    if (!AtColor())
        Refuse("expected a colour like #ff8040ff (alpha, red, green, blue), got %s", Got().c_str());
    unsigned value = 0;
    std::from_chars(text_.data() + 1, text_.data() + kColorLength, value, 16);
    text_.remove_prefix(kColorLength);
    return value;
}

std::string SourceCursor::Got() const
{
    if (AtEnd())
        return "the end of the file";
    if (Next() == '\n' || (Next() == '#' && !AtColor()))
        return "the end of the line";
    const std::string_view word = FirstWord(text_);
    return "'" + std::string(word.empty() ? text_.substr(0, 1) : word) + "'";
}

void SourceCursor::Refuse(const char* format, ...) const
{
    va_list arguments;
    va_start(arguments, format);
    const std::string text = FormatTextV(format, arguments);
    va_end(arguments);
    FatalError("%s: %s", Place().c_str(), text.c_str());
}
