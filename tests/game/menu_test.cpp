#include "core/controller.h"
#include "platform/virtual_keys.h"
#include "support/counting_device.h"
#include "support/game_world.h"
#include "support/key_driver.h"
#include "ui/window_manager.h"

#include <gtest/gtest.h>

namespace
{
struct Listener : Window
{
    Listener() : Window(INPUT_HANDLER) {}
    bool OnKey(int key) override { return heard.push_back(key), true; }
    std::vector<int> heard;
};

struct MenuTest : testing::Test
{
    CountingDevice device;
    GameWorld world;
};
} // namespace

TEST_F(MenuTest, HearsKeyboardAndPad)
{
    auto& listener = GetWindowManager()->Make<Listener>();
    GetWindowManager()->Activate(listener);
    GetWindowManager()->SetFocus(&listener);
    for (const int key :
         {platform::KEY_DELETE, platform::KEY_RETURN, platform::KEY_LEFT, platform::KEY_ESCAPE})
    {
        TapKey(key);
        world.RunPass();
    }
    EXPECT_EQ(listener.heard, (std::vector<int>{CONTROLLER_BUTTON_X, CONTROLLER_BUTTON_START,
                                                CONTROLLER_BUTTON_LEFT, CONTROLLER_BUTTON_SELECT}));
    listener.heard.clear();
    world.pads[0]->state.menu[platform::MENU_CONFIRM] = true;
    world.RunPass();
    world.RunPass(); // still held
    EXPECT_EQ(listener.heard, std::vector<int>{CONTROLLER_BUTTON_START});
}

TEST_F(MenuTest, ExplainsItsKeys)
{
    const struct
    {
        const char* pairs; // a key and what it does
        size_t icons;
    } rows[] = {
        {"BUTTON_PC_ENTER, 436, BUTTON_PC_ESC, 437", 2},
        {"BUTTON_PC_ENTER, 0, BUTTON_XBOX_WHITE, 436, BUTTON_PC_ESC, 437", 3},
        {"-1, 436", 0},
        {"-1, ConvertToWString('#OK# go #BACK# stop')", 2},
        {"", 0},
    };
    for (const auto& [pairs, icons] : rows)
    {
        GameWorld::Execute(std::string("GUI:SetHelpButtons(") + pairs + ")");
        for (int pass = 0; pass < 50; ++pass)
            world.RunPass();
        EXPECT_EQ(device.sprites.size(), icons + 1) << pairs; // it is dark until the first menu opens
    }
}

TEST_F(MenuTest, TakesACodeForEachOfTheLastCars)
{
    const auto isLocked = [&](int car) { return world.flow->profile.garage.IsCarLocked(car); };
    EXPECT_EQ(world.Evaluate("GUI:CheckCheatCode(ConvertToWString('longjump'))"), "false");
    EXPECT_TRUE(isLocked(GameWorld::kHare));
    for (int use = 0; use < 2; ++use)
        EXPECT_EQ(world.Evaluate("GUI:CheckCheatCode(ConvertToWString('LONGJUMP'))"), "true");
    EXPECT_FALSE(isLocked(GameWorld::kHare));
    EXPECT_TRUE(isLocked(GameWorld::kBathtub));
}

TEST_F(MenuTest, LeavesNothingWhenARaceBegins)
{
    size_t windows = 0;
    for (int i = 0; i < 10; ++i)
    {
        GameWorld::Execute("wm.Activate(Frame({Name = 'old'})) wm.NewResource(COLOR, 'c', '')");
        world.Next() = {.mode = GM_SINGLE_RACE, .level = GameWorld::kRace};
        world.EnterRace();
        EXPECT_EQ(GetWindowManager(), nullptr);
        world.FinishRace(1);
        world.BackToMenus();
        EXPECT_EQ(world.Evaluate("wm.GetWindow('old') or wm.GetResource('c')"), "nil");
        if (i == 0)
            windows = GetWindowManager()->GetWindows().size();
        EXPECT_EQ(GetWindowManager()->GetWindows().size(), windows);
    }
}

TEST(Menu, AGamepadUnpluggedWhileItWaitsForAKeyIsHeardAgain)
{
    CountingDevice device;
    GameWorld world(GameWorld::SMALL, {.pads = 2});
    GameWorld::Execute("Input.RemapBegin(1, Input.CONTROLLER_BUTTON_A)");
    world.pads[0]->pluggedIn = false;
    world.RunPass();
    GameWorld::Execute("Input.RemapEnd(1)"); // now the other gamepad
    world.pads[0]->pluggedIn = true;
    world.RunPass();
    world.pads[0]->state.menu[platform::MENU_CONFIRM] = true;
    GetInputManager()->Poll();
    EXPECT_TRUE(GetInputManager()->IsMenuActionPressed(CONTROLLER_BUTTON_START));
}
