#include "content/menu_walker.h"
#include "content/saved_career.h"
#include "frontend/avi_player.h"
#include "support/asked.h"
#include "support/watchful_device.h"

#include <gtest/gtest.h>

#include <cstdio>

// Thousands of random keys through all menus. `WALKS=50 test_content --gtest_filter='*MenuWalk*'` tries that
// many sequences; FIRST=30 starts with that one, to reproduce a fault.
struct MenuWalk : testing::TestWithParam<CareerStage>
{
    MenuWalk() { AviPlayer::SetReady(true); }
    ~MenuWalk() override { AviPlayer::SetReady(false); }
};

TEST_P(MenuWalk, IsAlwaysAnswered)
{
    constexpr int kKeys = 1700, kKeysFromHome = 60;
    const SavedCareer career(GetParam());
    const int first = Asked("FIRST", 0), count = Asked("WALKS", 1);
    std::set<std::string> visited;
    for (int number = first; number < first + count; ++number)
    {
        Faults faults;
        WatchfulDevice device(faults, 640, 480);
        GameWorld world(GameWorld::WHOLE, career.Extras());
        MenuWalker walker(world, static_cast<unsigned>(number));
        for (int key = 1; key <= kKeys && walker.Fault().empty(); ++key)
        {
            walker.Press();
            if (key % kKeysFromHome == 0)
                walker.GoHome();
        }
        EXPECT_EQ(walker.Fault(), "") << "walk " << number;
        EXPECT_EQ(faults.First(), "") << "is not finite in walk " << number;
        visited.insert(walker.Visited().begin(), walker.Visited().end());
        if (testing::Test::HasFailure())
            break;
    }
    if (std::getenv("WALKS"))
        for (const std::string& menu : visited)
            std::printf("%s\n", menu.c_str());
}

INSTANTIATE_TEST_SUITE_P(, MenuWalk, testing::ValuesIn(kCareerStages), NameOfStage);
