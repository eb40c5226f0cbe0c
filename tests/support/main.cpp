#include "core/fatal_error.h"

#include <gtest/gtest.h>

#include <stdexcept>

// The main function of every test program. A fatal error fails the test that it happened in.
int main(int argc, char** argv)
{
    testing::InitGoogleTest(&argc, argv);
    const FatalErrorHandler handler([](const std::string& message) { throw std::runtime_error(message); });
    return RUN_ALL_TESTS();
}
