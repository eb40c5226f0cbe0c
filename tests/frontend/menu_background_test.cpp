#include "frontend/menu_background.h"

#include "audio/sound_system.h"
#include "core/file.h"
#include "core/mersenne_twister.h"
#include "platform/mixer.h"
#include "support/device.h"
#include "writers/avi_writer.h"
#include "writers/tga_writer.h"
#include "writers/vp31_encoder.h"

#include <gtest/gtest.h>

#include <cmath>
#include <optional>

namespace
{
// Each background has its own colour.
constexpr uint32_t kColours[] = {0xFF000000, 0xFFFF0000, 0xFF00FF00, 0xFF0000FF, 0xFFFFFF00, 0xFF00FFFF};
constexpr const char* kFiles[] = {"", "a.tga", "b.tga", "c.tga", "d", "e"};

class MenuBackgroundTest : public testing::Test
{
protected:
    MenuBackgroundTest() : device_(64, 48)
    {
        device_.LoadShaders();
        SoundSystem::Init(platform::OUTPUT_MANUAL, 0, platform::SPEAKERS_STEREO, 44100, false);
        AviPlayer::SetReady(true);
        for (int i = 1; i < 6; ++i)
        {
            const std::vector<uint32_t> picture(64 * 32, kColours[i]);
            if (i < 4)
                Save(kFiles[i], WriteTga(64, 32, picture));
            else
            {
                Vp31Encoder encoder(64, 32, 25, 63);
                Save(std::string(kFiles[i]) + ".avi", WriteAvi({64, 32, 25, {encoder.Encode(picture)}, {}}));
            }
        }
        background_.emplace();
    }
    ~MenuBackgroundTest() override
    {
        background_.reset();
        AviPlayer::SetReady(false);
        SoundSystem::Shutdown();
    }

    static void Save(const std::string& name, const Bytes& file)
    {
        ASSERT_TRUE(KCORE::WriteWholeFile(name, file));
    }

    void Want(int backdrop)
    {
        backdrop == 0  ? background_->ShowNothing()
        : backdrop < 4 ? background_->ShowPicture(kFiles[backdrop])
                       : background_->ShowFilm(kFiles[backdrop]);
    }

    // Runs this many passes; the background may never jump from one to the next.
    void Pass(int passes, bool isMenuChanging = false)
    {
        for (; passes > 0; --passes)
        {
            const float before = background_->Brightness();
            background_->Update(10, isMenuChanging);
            ASSERT_LT(std::fabs(background_->Brightness() - before), 0.04f);
        }
    }

    // Whether this background is shown at full brightness.
    bool Shows(int backdrop)
    {
        device_->BeginScene(0);
        device_->Clear(0, 1.0f, CLEAR_COLOUR);
        device_->SetRenderOption(RO_ZFUNC, ZFUNC_ALWAYS);
        background_->Draw();
        device_->EndScene();
        const uint32_t seen = device_.Pixel(32, 24);
        for (const int shift : {0, 8, 16})
            if (std::abs(static_cast<int>(seen >> shift & 255) -
                         static_cast<int>(kColours[backdrop] >> shift & 255)) > 12)
                return false;
        return true;
    }

    TestDevice device_;
    std::optional<MenuBackground> background_;
};

TEST_F(MenuBackgroundTest, EndsWithTheLastRequest)
{
    MersenneTwister random;
    random.Seed(5);
    const auto draw = [&](uint32_t below) { return static_cast<int>(random.Draw() % below); };
    for (int round = 0; round < 300; ++round)
    {
        int last = 0;
        for (int calls = 2 + draw(3); calls > 0; --calls)
        {
            Want(last = draw(6));
            Pass(draw(45), draw(3) == 0);
        }
        Pass(70);
        ASSERT_TRUE(Shows(last)) << "round " << round;
        ASSERT_TRUE(background_->IsSettled());
    }
}

TEST_F(MenuBackgroundTest, KeepsItsFilmWhileMenusChange)
{
    Want(4);
    Pass(35, true);
    EXPECT_TRUE(Shows(0)) << "no film opens while a menu is being built";
    Pass(35);
    EXPECT_TRUE(Shows(4));
    Pass(35, true);
    EXPECT_TRUE(Shows(0));
    Pass(35);
    EXPECT_TRUE(Shows(4)) << "the next menu has the same";
}
} // namespace
