#include "frontend/avi_player.h"
#include "game/game_world.h"
#include "platform/virtual_keys.h"
#include "support/device.h"
#include "support/key_driver.h"

#include <gtest/gtest.h>

using enum platform::VirtualKey;

// The menus as a player meets them, at both shapes of the screen; on the narrower one with the longer texts.
// The pictures lie in pictures/screen_*.png.
namespace
{
struct Screen
{
    const char* name;
    int width, height, language;
};

class MenuScreens : public testing::TestWithParam<Screen>
{
protected:
    MenuScreens() : device_(GetParam().width, GetParam().height)
    {
        device_.LoadShaders();
        AviPlayer::SetReady(true);
        world_.emplace(GameWorld::WHOLE);
        Translator::Open(GetParam().language);
        Run(1500);
    }

    ~MenuScreens() override { AviPlayer::SetReady(false); }

    // Only the last pictures are seen.
    void Run(int ms)
    {
        device_.FillPictures(false);
        for (; ms > 0; ms -= 10)
        {
            if (ms <= 50)
                device_.FillPictures(true);
            world_->RunPass();
        }
    }
    void Press(int key)
    {
        TapKey(key);
        Run(1200);
    }
    void Save(const std::string& name)
    {
        device_.SavePng("pictures/screen_" + name + "_" + GetParam().name + ".png");
    }

    TestDevice device_;
    std::optional<GameWorld> world_;
};
} // namespace

// Screens that a career has, with a car and some money.
TEST_P(MenuScreens, OfACareer)
{
    PlayerProfile& profile = world_->flow->profile;
    profile.garage.SetCarPurchased(0, true);
    profile.garage.SetCarPurchased(5, true);
    profile.block.activeCar = 1;
    profile.block.money = 2000;
    for (const char* screen : {"Workshop", "CarDealer", "Driver", "SideJobs", "Numbers", "Careers", "Options",
                               "GameOptions", "PictureOptions", "ControlOptions", "Keys", "Album", "Replays",
                               "Records", "Credits", "SingleEvent", "MoreRules", "Friends"})
    {
        scripts::Execute(*GetScriptHost()->GetState(), "GUI:EnterMenu(\"" + std::string(screen) + "\")");
        Run(2500);
        Save(screen);
    }
    scripts::Execute(*GetScriptHost()->GetState(), "GUI:EnterMenu(\"Driver\")");
    Run(1500);
    Press(KEY_RETURN);
    Save("Typing");
}

TEST_P(MenuScreens, LookAsTheyShould)
{
    Save("home");
    Press(KEY_RETURN);
    Save("next_race");
    Press(KEY_DOWN);
    Press(KEY_ESCAPE);
    Press(KEY_RIGHT);
    Press(KEY_RETURN);
    Save("single_event");
    Press(KEY_ESCAPE);
    Press(KEY_ESCAPE);
    Save("leave");
    Press(KEY_ESCAPE);
    Press(KEY_LEFT);
    Press(KEY_RETURN);
    TapKey(KEY_RETURN);
    world_->RunUntil(GameFlow::STATE_RACE);
    world_->FinishRace(1);
    world_->BackToMenus();
    Run(1500);
    Save("won");
}

INSTANTIATE_TEST_SUITE_P(, MenuScreens,
                         testing::Values(Screen{"4x3", 1024, 768, 1}, Screen{"16x9", 1280, 720, 0}),
                         [](const auto& info) { return std::string("At") + info.param.name; });
