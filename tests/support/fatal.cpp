#include "support/fatal.h"

#include "core/fatal_error.h"

namespace
{
struct FatalErrorThrown
{
    std::string message;
};
} // namespace

std::string FatalMessageOf(const std::function<void()>& code)
{
    FatalErrorHandler handler([](const std::string& message) { throw FatalErrorThrown{message}; });
    try
    {
        code();
    }
    catch (const FatalErrorThrown& thrown)
    {
        return thrown.message;
    }
    return "";
}

bool IsFatalWith(const std::string& message, const std::string& text)
{
    return !message.empty() && message.find(text) != std::string::npos;
}
