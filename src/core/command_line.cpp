#include "core/command_line.h"

#include "core/path_name.h"

namespace
{
constexpr std::string_view kBlanks = " \t\r\n";
} // namespace

CommandLineArgs::CommandLineArgs(std::string_view text)
{
    size_t at = text.find_first_not_of(kBlanks);
    while (at != std::string_view::npos)
    {
        const bool quoted = text[at] == '"';
        const size_t start = quoted ? at + 1 : at;
        const size_t end = quoted ? text.find('"', start) : text.find_first_of(kBlanks, start);
        const std::string_view token = text.substr(start, end == std::string_view::npos ? end : end - start);

        const size_t equals = token.find('=');
        Token& added = tokens_.emplace_back(Token{std::string(token.substr(0, equals)), std::nullopt});
        if (equals != std::string_view::npos)
            added.value = std::string(token.substr(equals + 1));

        at = end == std::string_view::npos ? end : text.find_first_not_of(kBlanks, end + 1);
    }
}

int CommandLineArgs::Find(std::string_view option) const
{
    for (size_t i = 0; i < tokens_.size(); ++i)
        if (EqualsIgnoringCase(tokens_[i].name, option))
            return static_cast<int>(i);
    return -1;
}

std::string CommandLineArgs::TextFrom(int argc, const char* const* argv)
{
    std::string text;
    for (int i = 1; i < argc; ++i)
    {
        const std::string_view argument = argv[i];
        const bool quote = argument.empty() || argument.find_first_of(kBlanks) != std::string_view::npos;
        text += i > 1 ? " " : "";
        text += quote ? '"' + std::string(argument) + '"' : std::string(argument);
    }
    return text;
}
