#include "core/fatal_error.h"

#include "platform/message_box.h"

#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <unistd.h>
#include <utility>

namespace
{
std::function<void(const std::string&)>& Handler()
{
    static std::function<void(const std::string&)> handler;
    return handler;
}

std::string Format(const char* format, va_list arguments)
{
    va_list again;
    va_copy(again, arguments);
    const int length = std::vsnprintf(nullptr, 0, format, again);
    va_end(again);
    std::string text(length > 0 ? length : 0, '\0');
    std::vsnprintf(text.data(), text.size() + 1, format, arguments);
    return text;
}
} // namespace

void FatalError(const char* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    const std::string text = Format(format, arguments);
    va_end(arguments);

    if (Handler())
        Handler()(text);
    std::fprintf(stderr, "%s\n", text.c_str());
    platform::ShowErrorBox("Fatal error", text);
    // Destructors would run on state that is only half built.
    _exit(EXIT_FAILURE);
}

FatalErrorHandler::FatalErrorHandler(std::function<void(const std::string&)> handler)
    : previous_(std::exchange(Handler(), std::move(handler)))
{
}

FatalErrorHandler::~FatalErrorHandler()
{
    Handler() = std::move(previous_);
}
