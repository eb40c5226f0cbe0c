#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <string>

// Runs the code and returns the message of the fatal error that ended it, or "" if there was none.
std::string FatalMessageOf(const std::function<void()>& code);

// Expects the statement to end with a fatal error whose message contains the text.
#define EXPECT_FATAL(statement, text) EXPECT_PRED2(IsFatalWith, FatalMessageOf([&] { statement; }), text)

bool IsFatalWith(const std::string& message, const std::string& text);
