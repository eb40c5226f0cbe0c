#include "builder/part.h"
#include "support/fatal.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace
{
PartFile Made(const std::string& path, uint32_t size, bool isStandIn = false)
{
    PartFile file;
    file.path = path;
    file.size = size;
    file.stored = Bytes(size);
    file.isStandIn = isStandIn;
    return file;
}

std::vector<std::pair<std::string, uint32_t>> Merged(std::vector<std::pair<std::string, Part>> parts)
{
    std::vector<std::pair<std::string, uint32_t>> files;
    for (const KfsFile& file : Merge(std::move(parts)))
        files.emplace_back(file.path, file.size);
    return files;
}

TEST(Merge, KeepsAStandInOnlyUntilTheFileIsMade)
{
    const Part standIns{Made("data/b.tga", 1, true), Made("data/A.tga", 2, true)};
    const Part real{Made("data/a.tga", 3)};
    const auto expected = testing::ElementsAre(std::pair("data/a.tga", 3), std::pair("data/b.tga", 1));
    EXPECT_THAT(Merged({{"first", standIns}, {"second", real}}), expected);
    EXPECT_THAT(Merged({{"second", real}, {"first", standIns}}), expected);
}

TEST(Merge, RefusesTwoStepsThatMakeTheSameFile)
{
    EXPECT_FATAL(Merge({{"cars", {Made("data/a.tga", 1)}}, {"sky", {Made("Data/a.tga", 1)}}}),
                 "cars and sky");
}
} // namespace
