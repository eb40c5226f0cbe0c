#pragma once

#include "core/file.h"
#include "render/bitmap_font.h"
#include "render/texture_manager.h"
#include "script/script_host.h"
#include "support/counting_device.h"
#include "support/scripts.h"
#include "support/work_folder.h"
#include "ui/window_manager.h"
#include "writers/font_writer.h"
#include "writers/tga_writer.h"

#include <gtest/gtest.h>

#include <string>

// The window manager with its scripts, but no menu yet. One unit is one pixel. Its resources are the font
// "Font", whose letters are all 8 wide, and the image "Picture".
class MenuWorld
{
public:
    MenuWorld()
    {
        const uint32_t white[] = {0xFFFFFFFF};
        EXPECT_TRUE(KCORE::WriteWholeFile("picture.tga", WriteTga(1, 1, white)));
        EXPECT_TRUE(KCORE::WriteWholeFile(
            "font.fnt",
            WriteFont(
                {.cellHeight = 16, .lineAdvance = 16, .fallback = {0, 0, 1, 1, 0, 8, 8}, .glyphs = {}})));
        AcquireTextureManager();
        AcquireScriptHost();
        GetScriptHost()->Startup();
        AcquireWindowManager();
        font = BitmapFont::Load("picture.tga", "font.fnt");
        windows().MakeFont("Font", *font);
        windows().MakePicture("Picture", UiResource::BITMAP, "picture.tga");
        windows().EnterMenu();
    }
    ~MenuWorld()
    {
        ReleaseWindowManager();
        ReleaseScriptHost();
        ReleaseTextureManager();
    }

    static WindowManager& windows() { return *GetWindowManager(); }

    // Runs the script, and everything that it posted.
    void Run(const std::string& script)
    {
        scripts::Execute(*GetScriptHost()->GetState(), script);
        windows().Update(0);
    }
    std::string Evaluate(const std::string& expression)
    {
        return scripts::Evaluate(*GetScriptHost()->GetState(), expression);
    }
    void Press(int key)
    {
        windows().PostKey(key);
        windows().Update(0);
    }
    // Draws another frame, `milliseconds` later.
    void Draw(int milliseconds = 0)
    {
        device.sprites.clear();
        device.quads.clear();
        windows().Update(static_cast<uint32_t>(milliseconds));
        for (int layer = 0; layer < 7; ++layer)
            windows().DrawLayer(layer);
    }

    const WorkFolder folder;
    CountingDevice device;
    std::unique_ptr<BitmapFont> font;
};
