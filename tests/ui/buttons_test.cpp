#include "menu_world.h"

#include "core/controller.h"
#include "ui/simple_button.h"

namespace
{
TEST(SimpleButton, TellsItsOwnerWhatIsPressed)
{
    MenuWorld world;
    auto& button = MenuWorld::windows().Make<SimpleButton>();
    MenuWorld::windows().GetRoot().AddChild(button);
    button.id = 7;
    std::string heard;
    button.onKey = [&](int key) { heard += "key " + std::to_string(key); };
    button.onAction = [&](int id) { heard += "action " + std::to_string(id); };
    MenuWorld::windows().SetFocus(&button);

    const std::pair<int, const char*> cases[] = {
        {CONTROLLER_BUTTON_START, "action 7"}, {CONTROLLER_BUTTON_SELECT, "key 9"},
        {CONTROLLER_BUTTON_X, "key 2"},        {CONTROLLER_BUTTON_LEFT, "key 12"},
        {CONTROLLER_BUTTON_EXTRA1, ""},
    };
    for (const auto& [key, expected] : cases)
    {
        heard.clear();
        world.Press(key);
        EXPECT_EQ(heard, expected) << key;
    }
}

// The colour of the first corner of each quad that a window draws.
std::vector<uint32_t> ColoursOf(MenuWorld& world)
{
    world.Draw();
    std::vector<uint32_t> colours;
    for (const auto& quad : world.device.quads)
        colours.push_back(quad[0].colour);
    return colours;
}

// When a button fades, its text and image must fade together.
TEST(Buttons, FadeTextAndImageTogether)
{
    MenuWorld world;
    for (const char* kind : {"Button", "CheckBox"})
    {
        world.Run(std::string("button = ") + kind + "({Size = {80, 20}, Title = ConvertToWString('a')})\n" +
                  "wm.ActivateWindow(button)\n"
                  "button:AttachResource(wm.GetResource('Font'))\n"
                  "button:AttachResource(wm.NewResource(BITMAP_INACTIVE, 'Plate', 'picture.tga'))\n"
                  "button:SetAlpha(0.5)");
        const std::vector<uint32_t> colours = ColoursOf(world);
        EXPECT_EQ(colours.size(), 2u) << kind;
        for (const uint32_t colour : colours)
            EXPECT_EQ(colour >> 24, 0x80u) << kind;
        world.Run("wm.RemoveWindow(button)");
    }
}

TEST(Buttons, HighlightTheSelection)
{
    MenuWorld world;
    world.Run(R"(
        panel = Frame({Size = {640, 480}})
        wm.ActivateWindow(panel)
        plain = ColorButton({Parent = panel, Size = {80, 20}, Color = {1, 2, 3, 255}})
        panel:SetSelected(plain))");
    EXPECT_EQ(ColoursOf(world), (std::vector<uint32_t>{0xFF45FF37, 0xFF010203}));

    world.Run(R"(
        wm.RemoveWindow(plain)
        button = Button({Parent = panel, Size = {80, 20}})
        button:SetDrawBackgroundColor(true)
        button:SetActiveColor({9, 8, 7, 255})
        panel:SetSelected(button)
        copy = button:Clone({}))");
    EXPECT_EQ(world.Evaluate("table.concat(button:GetActiveColor(), ' ')"), "9 8 7 255");
    EXPECT_EQ(world.Evaluate("table.concat({copy:GetSize()}, ' ')"), "80 20");
    EXPECT_EQ(ColoursOf(world), (std::vector<uint32_t>{0xFF090807, 0xFF808080}));
}
} // namespace
