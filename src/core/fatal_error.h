#pragma once

#include <functional>
#include <string>

// Ends the program with a message. All loaders report errors this way. The text goes to stderr and to a
// message box titled "Fatal error"; the exit code is 1.
[[noreturn]] void FatalError(const char* format, ...) __attribute__((format(printf, 1, 2)));

// While it exists, it gets the message instead of the box and the exit. The handler must throw.
class FatalErrorHandler
{
public:
    explicit FatalErrorHandler(std::function<void(const std::string&)> handler);
    ~FatalErrorHandler();
    FatalErrorHandler(const FatalErrorHandler&) = delete;
    FatalErrorHandler& operator=(const FatalErrorHandler&) = delete;

private:
    std::function<void(const std::string&)> previous_;
};
