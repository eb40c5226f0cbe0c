#pragma once

#include <string>
#include <string_view>

// Parses hand-written text piece by piece. Unexpected input ends the program with the file and the line.
class SourceCursor
{
public:
    SourceCursor(std::string file, std::string_view text) : file_(std::move(file)), text_(text) {}

    // "cars.txt:12", for later messages.
    std::string Place() const { return file_ + ":" + std::to_string(line_); }

    // Both also skip comments, from '#' to the end of the line, unless it starts a colour.
    void SkipSpaces();
    void SkipLines();

    bool AtEnd() const { return text_.empty(); }
    char Next() const { return text_.empty() ? '\0' : text_.front(); }
    bool Accept(char c); // skips the character if it is next
    void Expect(char c);

    std::string Word(const char* what);
    std::string QuotedText();
    long long Integer(long long lowest, long long highest);
    float Number();
    unsigned Color();

    std::string Got() const; // the next characters, for messages
    [[noreturn]] void Refuse(const char* format, ...) const __attribute__((format(printf, 2, 3)));

private:
    bool AtColor() const;

    std::string file_;
    std::string_view text_;
    int line_ = 1;
};
