#include "frontend/menu_map.h"

#include "app/event_manager.h"
#include "ui/menu_world.h"
#include "ui/window_painter.h"

#include <gmock/gmock.h>

#include <string>
#include <vector>

namespace
{
using testing::ElementsAre;

struct Events
{
    Events() { AcquireEventManager(); }
    ~Events() { ReleaseEventManager(); }
};

// A map of 3 x 1 tiles, twice as wide as the screen.
class MenuMapTest : public testing::Test
{
protected:
    MenuMapTest()
    {
        world_.windows().MakeColour("red", 0xFFFF0000);
        GetEventManager()->AddListener(
            [](const GameEvent* event, void* triggers)
            {
                if (event->id == EVENT_MENU_TRIGGER_REF)
                    static_cast<std::vector<int>*>(triggers)->push_back(event->arg);
            },
            EVENTTYPE_MENU, &triggers_);
        world_.Run(
            "M = MenuMap; M:Enable(); M:SetMenu({})"
            "for column, width in ipairs({400, 400, 480}) do M:AddBackground(column, 1, {width, 480}) end");
    }

    // Where each tile starts and how opaque it is, after this many ms.
    std::vector<std::string> Draw(int ms = 0)
    {
        for (; ms > 0; ms -= 10)
            map_.Update(10);
        GetEventManager()->Dispatch(0);
        world_.device.quads.clear();
        Material plain;
        WindowPainter painter(plain, 0, 1.0f, 0.0f);
        map_.Draw(painter);
        std::vector<std::string> seen;
        for (const auto& quad : world_.device.quads)
            seen.push_back(std::to_string(static_cast<int>(quad[0].x)) +
                           ((quad[0].colour & 0xFF) == 0 ? " red " : " white ") +
                           std::to_string((quad[0].colour >> 24) * 100 / 255));
        return seen;
    }

    const Events events_;
    MenuWorld world_;
    MenuMap map_;
    std::vector<int> triggers_;
};

TEST_F(MenuMapTest, PansAndZoomsItsTiles)
{
    world_.Run("a = M:AddWindow({10, 20}, {30, 40}, wm.GetResource('red'), 1, 1, 1)"
               "b = M:AddWindow({10, 20}, {30, 40}, wm.GetResource('red'), 1, 99, 2, 1)"
               "c = M:AddWindow({10, 20}, {30, 40}, wm.GetResource('red'), 1, 3, 1)"
               "d = M:AddWindow({50, 20}, {30, 40}, wm.GetResource('red'), 1, 4, 4)");
    EXPECT_THAT(Draw(), ElementsAre("10 red 100", "410 red 100", "50 red 100"))
        << "there is no tile below the last";

    world_.Run("M:SetMapPosition(640, 0)");
    Draw(150);
    EXPECT_NEAR(map_.Position().x, 480, 1) << "fast at first";
    world_.Run("M:SetMapPosition({640, 0})");
    EXPECT_THAT(Draw(310), ElementsAre("170 red 100"));
    EXPECT_THAT(triggers_, ElementsAre(MenuMap::MOVE_START, MenuMap::MOVE_START, MenuMap::MOVE_END));

    world_.Run("M:SetMapPosition(0, 0, false) M:SetMapZoom(2)");
    Draw(500);
    EXPECT_NEAR(map_.Zoom(), 1.75f, 0.01f);
    EXPECT_THAT(Draw(510), ElementsAre("5 red 100", "205 red 100", "405 red 100", "25 red 100"));
    EXPECT_EQ(triggers_.size(), 5u);

    world_.Run("M:SetWindowPosition(a, {30, 20}, {2, 1}) M:RemoveWindow(b) M:RemoveWindow(99)");
    EXPECT_EQ(world_.Evaluate("M:GetWindowPosition(a)"), "30");
    EXPECT_EQ(world_.Evaluate("M:GetWindowPosition(b)"), "nil");
    EXPECT_THAT(Draw(), ElementsAre("215 red 100", "405 red 100", "25 red 100"));
    world_.Run("M:Disable()");
    EXPECT_THAT(Draw(), ElementsAre());
    world_.Run("M:Enable() M:Reset()");
    EXPECT_THAT(Draw(), ElementsAre());
}

TEST_F(MenuMapTest, RevealsAGroupOneAfterTheOther)
{
    world_.Run("for i = 1, 2 do M:AddWindow({100 * i, 0}, {30, 40}, wm.GetResource('red'), 7, 1, 1) end"
               " M:SetWindowGroupVisible(7, 0)");
    EXPECT_THAT(Draw(), ElementsAre());
    world_.Run("M:FadeWindowGroup(7, 0, 0, 0.5, 0.2)");
    EXPECT_THAT(Draw(50), ElementsAre("100 white 50")) << "the flash grows";
    EXPECT_THAT(Draw(300), ElementsAre("100 red 100", "100 white 50", "200 red 100", "200 white 90"));
    EXPECT_THAT(Draw(600), ElementsAre("100 red 100", "100 white 0", "200 red 100", "200 white 0"));
    EXPECT_THAT(Draw(10), ElementsAre("100 red 100", "200 red 100"));

    // The selector pulses in the middle of the selected window. Textures are 256 wide on this device.
    world_.Run(
        "M:SetSelectorResource(wm.GetResource('Picture')) M:DrawSelector(true) M:SetSelectedWindow(1)");
    EXPECT_THAT(Draw(300), ElementsAre("100 red 100", "200 red 100", "87 white 100"));
    EXPECT_THAT(Draw(600), ElementsAre("100 red 100", "200 red 100", "87 white 0"));
}
} // namespace
