#include "ui/menu_keys.h"

#include "core/input_manager.h"
#include "core/keyboard_controller.h"
#include "core/timer.h"
#include "platform/virtual_keys.h"
#include "support/work_folder.h"

#include <gtest/gtest.h>

using enum platform::VirtualKey;

namespace
{
uint64_t nowNs = 0;

class MenuKeys : public testing::Test
{
protected:
    MenuKeys()
    {
        Timer::SetClock([] { return nowNs; });
        AcquireInputManager();
        GetInputManager()->Init({});
    }
    ~MenuKeys() override
    {
        GetInputManager()->Shutdown();
        ReleaseInputManager();
        Timer::SetClock(nullptr);
    }

    // The milliseconds at which the menu moves, checked in steps of 10.
    static std::vector<int> MovesWithin(int ms, int action)
    {
        std::vector<int> moves;
        for (int at = 0; at < ms; at += 10, nowNs += 10'000'000)
        {
            if (IsMenuKeyPressed(action))
                moves.push_back(at);
            GetInputManager()->EndFrame();
        }
        return moves;
    }

    static KeyboardController& Keys() { return GetInputManager()->GetKeyboard(); }

    const WorkFolder folder_; // the key bindings are saved
};

TEST_F(MenuKeys, OnlyAHeldArrowRepeats)
{
    Keys().OnKeyDown(KEY_DOWN, false);
    EXPECT_EQ(MovesWithin(800, CONTROLLER_BUTTON_DOWN), (std::vector{0, 300, 500, 700}));
    Keys().OnKeyUp(KEY_DOWN);
    EXPECT_TRUE(MovesWithin(800, CONTROLLER_BUTTON_DOWN).empty());

    // Holding Enter does not answer the next question.
    Keys().OnKeyDown(KEY_RETURN, false);
    EXPECT_EQ(MovesWithin(800, CONTROLLER_BUTTON_START), std::vector{0});
}

TEST_F(MenuKeys, AHeldArrowDoesNotMoveTheNextMenu)
{
    Keys().OnKeyDown(KEY_UP, false);
    EXPECT_TRUE(IsMenuKeyPressed(CONTROLLER_BUTTON_UP));
    GetInputManager()->EndFrame();
    nowNs += 2'000'000'000;
    EXPECT_TRUE(MovesWithin(800, CONTROLLER_BUTTON_UP).empty());
}
} // namespace
