#include "frontend/avi_player.h"

#include "app/settings.h"
#include "audio/sound_system.h"
#include "core/file.h"
#include "core/timer.h"
#include "frontend/avi_file.h"
#include "platform/mixer.h"
#include "support/device.h"
#include "support/heard.h"
#include "writers/avi_writer.h"
#include "writers/vp31_encoder.h"

#include <gtest/gtest.h>

#include <cmath>

namespace
{
constexpr int kWidth = 64, kHeight = 32, kRate = 44100;

// Each frame has a grey of its own; the lower half is red, so that one sees what is up.
uint32_t GreyOf(int frame)
{
    const uint32_t level = 30 + 20 * frame;
    return 0xFF000000 | level << 16 | level << 8 | level;
}
constexpr uint32_t kRed = 0xFFC02020;

Film MakeFilm(int frames, int framesPerSecond, float soundSeconds)
{
    Film film{kWidth, kHeight, framesPerSecond, {}, {kRate, 2, {}}};
    Vp31Encoder encoder(kWidth, kHeight, framesPerSecond, 63);
    std::vector<uint32_t> picture(kWidth * kHeight, kRed);
    for (int i = 0; i < frames; ++i)
    {
        std::fill_n(picture.begin(), kWidth * kHeight / 2, GreyOf(i % 10));
        film.frames.push_back(encoder.Encode(picture));
    }
    if (soundSeconds > 0.0f)
        film.sound = Sine(441, static_cast<size_t>(soundSeconds * kRate), 2);
    return film;
}

void Save(const Bytes& file)
{
    ASSERT_TRUE(KCORE::WriteWholeFile("film.avi", file));
}

int Distance(uint32_t a, uint32_t b)
{
    int most = 0;
    for (const int shift : {0, 8, 16})
        most = std::max(most, std::abs(static_cast<int>(a >> shift & 0xff) - static_cast<int>(b >> shift & 0xff)));
    return most;
}

class AviPlayerTest : public testing::Test
{
protected:
    AviPlayerTest() : device(128, 64)
    {
        now = 0;
        Timer::SetClock([] { return now; });
        device.LoadShaders();
        SoundSystem::Init(platform::OUTPUT_MANUAL, 0, platform::SPEAKERS_STEREO, kRate, false);
        AviPlayer::SetReady(true);
    }
    ~AviPlayerTest() override
    {
        player.Close();
        AviPlayer::SetReady(false);
        SoundSystem::Shutdown();
        Timer::SetClock(nullptr);
    }

    // Lets time pass, then shows what is due. Gives which frame is seen, or -1.
    int Step(int ms)
    {
        now += ms * 1'000'000ull;
        plays = player.Poll();
        device->Clear(0xFF00FF00, 1.0f, CLEAR_COLOUR | CLEAR_DEPTH);
        device->BeginScene(0.0f);
        player.Draw({128.0f, 64.0f}, {}, 0, 0xFFFFFFFF);
        device->EndScene();
        if (Distance(device.Pixel(100, 50), kRed) > 6)
            return -1;
        for (int i = 0; i < 10; ++i)
            if (Distance(device.Pixel(20, 10), GreyOf(i)) < 6)
                return i;
        return -1;
    }

    inline static uint64_t now = 0;
    TestDevice device;
    AviPlayer player;
    bool plays = true;
};

TEST_F(AviPlayerTest, ShowsItsPicturesInTime)
{
    Save(WriteAvi(MakeFilm(10, 25, 0.0f)));
    ASSERT_TRUE(player.Open("film.avi"));
    player.Start();
    for (int frame = 0; frame < 10; ++frame)
        EXPECT_EQ(Step(frame == 0 ? 0 : 40), frame);
    EXPECT_TRUE(plays);
    Step(40);
    EXPECT_FALSE(plays);

    player.Stop();
    player.Start();
    EXPECT_EQ(Step(0), 0) << "again from the begin";
    EXPECT_EQ(Step(200), 1) << "late, but one after the other";
    EXPECT_EQ(Step(0), 2);

    ASSERT_TRUE(player.Open("film.avi", AviPlayer::LOOP));
    player.Start();
    for (int frame = 0; frame < 75; ++frame)
        EXPECT_EQ(Step(frame == 0 ? 0 : 40), frame % 10);
    EXPECT_TRUE(plays);
}
} // namespace
