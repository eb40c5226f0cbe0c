#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// The program's options: tokens parted by blanks, in quotes when they hold some,
// each with a value behind "=" or without one.
class CommandLineArgs
{
public:
    struct Token
    {
        std::string name;
        std::optional<std::string> value;
    };

    CommandLineArgs() = default;
    explicit CommandLineArgs(std::string_view text);

    // The place of the option in any case, or -1.
    int Find(std::string_view option) const;
    const std::vector<Token>& Tokens() const { return tokens_; }

    // The one text that the parser expects, from what the system hands to main.
    static std::string TextFrom(int argc, const char* const* argv);

private:
    std::vector<Token> tokens_;
};
