#include "app/event_ids.h"
#include "game_world.h"
#include "support/device.h"

#include <gtest/gtest.h>

#include <set>

namespace
{
std::set<std::string> FilesIn(const char* folder)
{
    std::set<std::string> names;
    if (std::filesystem::exists(folder))
        for (const auto& entry : std::filesystem::directory_iterator(folder))
            names.insert(entry.path().filename().string());
    return names;
}
} // namespace

TEST(FrameCapture, NumbersTheFramesOfAFilmAtItsRate)
{
    TestDevice device(16, 8);
    device.LoadShaders();
    GameWorld world;
    const struct
    {
        int asked, frameMs;
    } rates[] = {{25, 40}, {100, 10}, {50, 40}};
    for (const auto& rate : rates)
    {
        std::filesystem::remove_all("RecordedVideos");
        GetEventManager()->SendEvent({.id = EVENT_CAPTURE_START, .data = rate.asked});
        static int elapsed;
        elapsed = 0;
        const int timer = GetEventManager()->AddTimer([](const GameEvent*, void*) { return ++elapsed; }, 10,
                                                      nullptr, false, false);
        for (int frame = 0; frame < 3; ++frame)
            world.RunPass();
        GetEventManager()->RemoveTimer(timer);
        GetEventManager()->SendEvent({.id = EVENT_CAPTURE_STOP});
        world.RunPass();

        const std::set<std::string> frames = FilesIn("RecordedVideos");
        ASSERT_EQ(frames.size(), 3u) << rate.asked;
        EXPECT_TRUE(frames.begin()->ends_with("-00001.bmp")) << *frames.begin();
        EXPECT_TRUE(frames.rbegin()->ends_with("-00003.bmp")) << *frames.rbegin();
    }
}
