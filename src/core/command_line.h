#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// The program's options: tokens separated by spaces, or in quotes to contain some. Each may have a value
// after "=".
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

    // The index of the option, ignoring case, or -1.
    int Find(std::string_view option) const;
    const std::vector<Token>& Tokens() const { return tokens_; }

    // Joins the arguments of main into the single text that the parser expects.
    static std::string TextFrom(int argc, const char* const* argv);

private:
    std::vector<Token> tokens_;
};
