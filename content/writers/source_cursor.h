#pragma once

#include <string>
#include <string_view>

// Reads a hand-written text piece by piece. What it doesn't find ends the program
// with the file and the line.
class SourceCursor
{
public:
    SourceCursor(std::string file, std::string_view text) : file_(std::move(file)), text_(text) {}

    // "cars.txt:12", to be named later.
    std::string Place() const { return file_ + ":" + std::to_string(line_); }

    // Both also skip comments: from '#' to the end of the line, unless a colour begins there.
    void SkipSpaces();
    void SkipLines();

    bool AtEnd() const { return text_.empty(); }
    char Next() const { return text_.empty() ? '\0' : text_.front(); }
    bool Accept(char c); // takes the character when it is the next one
    void Expect(char c);

    std::string Word(const char* what);
    std::string QuotedText();
    long long Integer(long long lowest, long long highest);
    float Number();
    unsigned Color();

    std::string Got() const; // what comes next, for messages
    [[noreturn]] void Refuse(const char* format, ...) const __attribute__((format(printf, 2, 3)));

private:
    bool AtColor() const;

    std::string file_;
    std::string_view text_;
    int line_ = 1;
};
