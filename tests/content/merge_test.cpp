#include "builder/part.h"
#include "support/fatal.h"

#include <gtest/gtest.h>

namespace
{
TEST(Merge, RefusesTwoStepsThatMakeTheSameFile)
{
    const auto made = [](const char* path) { return Part{StoredFile(path, {})}; };
    EXPECT_EQ(Merge({{"cars", made("data/b.tga")}, {"sky", made("data/a.tga")}}).front().path, "data/a.tga");
    EXPECT_FATAL(Merge({{"cars", made("data/a.tga")}, {"sky", made("Data/a.tga")}}), "cars and sky");
}
} // namespace
