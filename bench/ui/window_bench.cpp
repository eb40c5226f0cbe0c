/*
 * Measures what the window system adds to drawing a menu. The constructor of MenuPicture mounts
 * the archive, then sets up the device, the HUD data and the window manager with its frames; after
 * that both draw methods can run in any order and number. They share the device, the font and the
 * constants for place, size, colour and text, so a change to the layout reaches both pictures. A
 * shared_ptr in the two closures keeps the whole set alive until the row is done.
 */
#include "content/hud_scene.h"
#include "render/screen.h"
#include "support/device.h"
#include "support/mounted_archive.h"
#include "support/row.h"
#include "ui/frame.h"
#include "ui/window_manager.h"

// A menu of 60 windows, each with a plate and a text, compared with the same plates and texts without
// windows. Nearly all of the time is spent in the device, switching between plates and letters.

namespace
{
class MenuPicture
{
public:
    MenuPicture()
    {
        KCORE::File::UseKFS(DataSetPath().c_str());
        device_ = std::make_unique<TestDevice>(1280, 720);
        device_->LoadShaders();
        device_->FillImages(false);
        plain_ = PlainMaterial();
        data_ = std::make_unique<HudData>();
        // GetWindowManager is used from here on, so this has to come first.
        AcquireWindowManager();
        WindowManager& windows = *GetWindowManager();
        font_ = GetFonts()->FindFont("FontSmall");
        // One font resource serves all the frames.
        UiResource& font = windows.MakeFont("FontSmall", *font_);
        for (int i = 0; i < kWindows; ++i)
        {
            Frame& frame = windows.Make<Frame>();
            frame.position = PlaceOf(i);
            frame.size = kSize;
            frame.colour = kPlate;
            frame.title = kText;
            frame.options.centring = 0;
            frame.options.drawBackgroundColour = true;
            frame.AttachResource({&font});
            windows.Activate(frame);
        }
        // Entering the menu and the single update happen here, so the rounds contain nothing but
        // drawing.
        windows.EnterMenu();
        windows.Update(0);
    }
    // The window manager goes first, while the data and the device still exist. The explicit
    // resets are needed because members would otherwise be destroyed only after this body, and so
    // after the archive is closed.
    ~MenuPicture()
    {
        ReleaseWindowManager();
        data_.reset();
        device_.reset();
        KCORE::File::UseKFS(nullptr);
    }

    void DrawWindows()
    {
        (*device_)->Begin2D();
        // Layers 0 to 6 share one Begin2D and End2D, just like the plates and texts on the other
        // side.
        for (int layer = 0; layer < 7; ++layer)
            GetWindowManager()->DrawLayer(layer);
        (*device_)->End2D();
    }

    void DrawPlatesAndTexts()
    {
        KDX9Device& device = **device_;
        device.Begin2D();
        for (int i = 0; i < kWindows; ++i)
        {
            // Places and sizes are in menu units, which the scale turns into those of the screen.
            // At a scale of 2, window 5 at (160, 30) starts at (320, 60).
            const Vector2 unit = ScreenScale(), place = PlaceOf(i);
            const float left = place.x * unit.x, top = place.y * unit.y;
            const float right = left + kSize.x * unit.x, bottom = top + kSize.y * unit.y;
            // Set anew for each window, because the text of the one before switched to the
            // letters.
            device.SetSpriteMaterial(&plain_);
            device.AddQuad({{left, top, 1, kPlate, 0, 0},
                            {right, top, 1, kPlate, 1, 0},
                            {right, bottom, 1, kPlate, 1, 1},
                            {left, bottom, 1, kPlate, 0, 1}});
            // Lives until the end of the iteration, and so through DrawText.
            const FontDrawState look(*font_, unit.x, unit.y, 0xFFFFFFFF, TEXT_LEFT);
            font_->DrawText(kText, left, top);
        }
        device.End2D();
    }

private:
    static constexpr int kWindows = 60, kColumns = 4;
    static constexpr Vector2 kSize{150, 25};
    static constexpr uint32_t kPlate = 0xC0203040;
    static constexpr const char16_t* kText = u"The Soup Bowl";

    // Fills rows of four from left to right. Window 59 is in column 3 and row 14, at (480, 420).
    // The division must stay one of integers, or the rows would slant.
    static Vector2 PlaceOf(int window)
    {
        return {static_cast<float>(window % kColumns) * 160.0f,
                static_cast<float>(window / kColumns) * 30.0f};
    }

    std::unique_ptr<TestDevice> device_;
    std::unique_ptr<HudData> data_;
    BitmapFont* font_ = nullptr;
    Material plain_;
};

const BenchRegistration
    menu({"menu-windows", []
          {
              auto picture = std::make_shared<MenuPicture>();
              return BenchRow::Sides{[=] { picture->DrawWindows(); }, [=] { picture->DrawPlatesAndTexts(); }};
          }});
} // namespace
