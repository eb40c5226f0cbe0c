#pragma once

#include <functional>
#include <string>

// Ends the program with a message on stderr and exit code 1. All loaders report errors this way.
[[noreturn]] void FatalError(const char* format, ...) __attribute__((format(printf, 1, 2)));

// While it exists, it gets the message instead. The handler must not return.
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
