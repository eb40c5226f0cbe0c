#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <string>

// Runs the code and gives the message of the fatal error that ended it, or "" when none did.
std::string FatalMessageOf(const std::function<void()>& code);

// Expects that the statement ends with a fatal error whose message contains the text.
#define EXPECT_FATAL(statement, text) EXPECT_PRED2(IsFatalWith, FatalMessageOf([&] { statement; }), text)

bool IsFatalWith(const std::string& message, const std::string& text);
