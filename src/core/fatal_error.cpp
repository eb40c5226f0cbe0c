/*
 * Formats an error message, hands it to the current handler if there is one, and otherwise prints
 * it and ends the program. Handlers form a chain: a new one takes the place of the last and puts
 * it back when destroyed.
 */
#include "core/fatal_error.h"

#include "core/format_text.h"

#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <unistd.h>
#include <utility>

namespace
{
// A local static exists from its first use, even before main.
std::function<void(const std::string&)>& Handler()
{
    static std::function<void(const std::string&)> handler;
    return handler;
}
} // namespace

void FatalError(const char* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    const std::string text = FormatTextV(format, arguments);
    va_end(arguments);

    if (Handler())
        Handler()(text);
    std::fprintf(stderr, "%s\n", text.c_str());
    // Destructors would run on half-initialised state.
    _exit(EXIT_FAILURE);
}

FatalErrorHandler::FatalErrorHandler(std::function<void(const std::string&)> handler)
    : previous_(std::exchange(Handler(), std::move(handler)))
{
}

// Handlers must be destroyed in the reverse order of their creation, or an outdated one comes
// back.
FatalErrorHandler::~FatalErrorHandler()
{
    Handler() = std::move(previous_);
}
