#include "frontend/loading_screen.h"

#include "core/file.h"
#include "core/timer.h"
#include "frontend/loading_screen_list.h"
#include "script/script_state.h"
#include "support/counting_device.h"
#include "support/work_folder.h"

#include <gtest/gtest.h>

#include <set>
#include <string_view>

namespace
{
void Write(const char* path, std::string_view text)
{
    ASSERT_TRUE(KCORE::WriteWholeFile(path, std::as_bytes(std::span(text))));
}

// A bar of 100 units, on a device whose units are pixels.
struct LoadingScreenTest : testing::Test
{
    LoadingScreenTest()
    {
        Write("bar.ked", "Background = 'none.tga' ItemCount = 0 "
                         "LoadingBar = { Image = 'bar.tga', Position = { 0, 0 }, Width = 100, Height = 9 }");
        Timer::SetClock([] { return now; });
        look.Read(script, "bar.ked");
        AcquireLoadingScreen();
    }
    ~LoadingScreenTest() override
    {
        ReleaseLoadingScreen();
        Timer::SetClock(nullptr);
    }

    static void Pass(int ms) { now += static_cast<uint64_t>(ms) * 1'000'000; }
    // How much of the bar the last frame showed; -1 if there was no frame since the last call.
    float TakeBar()
    {
        const float width = device.sprites.empty() ? -1.0f : device.sprites.back().x1;
        device.sprites.clear();
        return width;
    }

    static inline uint64_t now = 1;
    const WorkFolder folder;
    CountingDevice device;
    ScriptState script;
    LoadingScreenDef look;
};
} // namespace

TEST(LoadingStages, ShareTheBar)
{
    const struct
    {
        int stages;
        std::vector<LoadingStage> parts;
    } cases[] = {
        {1, {{0.75f, 0.25f}}},
        {2, {{0, 0.5f}, {0.5f, 0.5f}}},
        {4, {{0, 0.25f}, {0.25f, 0.25f}, {0.5f, 0.25f}, {0.75f, 0.25f}}},
        {6,
         {{0, 0.25f}, {0.25f, 0.125f}, {0.375f, 0.125f}, {0.5f, 0.125f}, {0.625f, 0.125f}, {0.75f, 0.25f}}},
    };
    for (const auto& c : cases)
        for (int i = 0; i < c.stages; ++i)
        {
            EXPECT_FLOAT_EQ(GetLoadingStage(i, c.stages).start, c.parts[i].start) << i << " of " << c.stages;
            EXPECT_FLOAT_EQ(GetLoadingStage(i, c.stages).weight, c.parts[i].weight)
                << i << " of " << c.stages;
        }
}

TEST_F(LoadingScreenTest, FollowsLoadingAndNeverGoesBack)
{
    LoadingScreen& screen = *GetLoadingScreen();
    screen.Start(2, look, "", nullptr);
    screen.Advance();
    EXPECT_FLOAT_EQ(TakeBar(), 10); // never empty
    Pass(30);
    screen.Advance(0.25f);
    EXPECT_EQ(TakeBar(), -1); // too soon for another frame
    Pass(10);
    screen.Advance(0.25f);
    EXPECT_FLOAT_EQ(TakeBar(), 10 + 90 * 0.25f);
    float last = 0;
    for (int step = 0; step < 40; ++step)
    {
        Pass(40);
        step == 20 ? screen.NextStage() : screen.Advance(0.07f);
        const float bar = TakeBar();
        EXPECT_GE(bar, last);
        last = bar;
    }
    screen.NextStage();
    EXPECT_FLOAT_EQ(TakeBar(), 100);
}

TEST_F(LoadingScreenTest, DrawsWhileFilesAreReadButNeverInsideAFrame)
{
    static int calls;
    calls = 0;
    GetLoadingScreen()->Start(2, look, "",
                              []
                              {
                                  ++calls;
                                  Pass(100);
                                  KCORE::CallIoWaitCallback(); // as when music is streamed
                              });
    KCORE::CallIoWaitCallback();
    EXPECT_EQ(calls, 1);
    KCORE::CallIoWaitCallback();
    EXPECT_EQ(calls, 2);
    GetLoadingScreen()->Stop();
    KCORE::CallIoWaitCallback();
    EXPECT_EQ(calls, 2);
}

TEST_F(LoadingScreenTest, ImagesTakeTurnsWithinTheirKind)
{
    for (const char* name : {"a", "b", "c", "d"})
        Write((std::string(name) + ".ked").c_str(), std::string("Background = '") + name + "' ItemCount = 0");
    std::filesystem::create_directories("data/language");
    Write("data/language/languages.ked", "");
    Write("list.ked",
          "Default = 'a.ked' local function F(name, level) return { Name = name, Level = level } end "
          "Generic = { Count = 3, Files = { F('a.ked'), F('b.ked'), F('c.ked') } } "
          "Race = { Count = 1, Files = { F('d.ked') } } "
          "Stunt = { Count = 3, Files = { F('a.ked', 5), F('b.ked', 6), F('c.ked', 6) } } "
          "Derby = Race BackgroundCount = 1 Backgrounds = { { Image = 'own', Level = 3 } }");
    LoadingScreenList list;
    list.Load("list.ked");
    std::set<std::string> seen;
    std::string last;
    for (int i = 0; i < 30; ++i)
    {
        seen.insert(list.Pick(LoadingScreenList::GENERIC).background);
        EXPECT_EQ(list.Pick(LoadingScreenList::RACE).background, "d");
        EXPECT_EQ(list.Pick(LoadingScreenList::STUNT, 5).background, "a");
        EXPECT_NE(list.Pick(LoadingScreenList::STUNT, 6).background, "a");
        EXPECT_FALSE(list.Pick(LoadingScreenList::STUNT, 9).background.empty()); // no screen is made for it
    }
    EXPECT_EQ(seen.size(), 3u);
    EXPECT_EQ(list.GetBackground(3), "own");
    EXPECT_EQ(list.GetBackground(4), "");
}
