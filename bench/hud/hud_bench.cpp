/*
 * Measures a frame of four HUDs against a replay of about the same amount of drawing. The
 * constructor of Displays draws one real frame on a counting device and keeps the numbers of plain
 * and rotated sprites. DrawList later draws as many from a fixed picture and adds the fixed texts.
 * Both sides share the device and empty its records before they draw.
 */
#include "content/hud_scene.h"
#include "support/counting_device.h"
#include "support/mounted_archive.h"
#include "support/row.h"
#include "support/work_folder.h"

// The HUDs of four players with their lists open, compared with the same sprites and texts from a fixed list:
// the difference is the cost of deciding what to show.

namespace
{
struct Displays
{
    Displays()
    {
        // The archive is chosen before the scene is built, and the destructor lets go of it only
        // after the scene is gone.
        KCORE::File::UseKFS(DataSetPath().c_str());
        scene = std::make_unique<HudScene>(GR_RACE, kViews);
        for (int view = 0; view < kViews; ++view)
            scene->Hud(view).ToggleList();
        scene->Run(1000);
        // Drops whatever was recorded so far, so that the counts below belong to exactly one
        // frame.
        Forget();
        scene->DrawDisplays();

        // The device receives letters and rotated sprites alike.
        pictures = device.sprites.size();
        size_t letters = 0;
        for (const auto& [font, text] : kTexts)
            letters += text.size() * kViews;
        // The texts have 121 characters, spaces included, which makes 484 for four views. With 500
        // quads recorded, 16 count as rotated sprites. With fewer than 484, the unsigned
        // subtraction would wrap around to a huge number, hence the zero.
        turned = device.quads.size() > letters ? device.quads.size() - letters : 0;
    }
    ~Displays()
    {
        scene.reset();
        KCORE::File::UseKFS(nullptr);
    }

    void Forget()
    {
        // Without this the records would grow with every frame, and their growth would be timed
        // too.
        device.sprites.clear();
        device.quads.clear();
    }

    void DrawList()
    {
        const SpriteSheet& picture = *scene->assets->bars.leftBar;
        // Set once for all pictures, since they come from the same sheet.
        device.SetSpriteMaterial(picture.material);
        for (size_t i = 0; i < pictures; ++i)
            picture.Draw(static_cast<float>(i), 20);
        for (size_t i = 0; i < turned; ++i)
            picture.DrawRotated({}, {0.5f, 0.5f}, static_cast<float>(i), 20, 1.0f, 1.0f, 1.0f);
        for (int view = 0; view < kViews; ++view)
            for (const auto& [font, text] : kTexts)
            {
                BitmapFont& letters = *scene->assets->fonts.fonts[font];
                const FontDrawState style(letters, 1, 1, 0xFFFFFFFF, TEXT_LEFT);
                letters.DrawText(text, 20, 20);
            }
    }

    static constexpr int kViews = 4;
    struct Text
    {
        ScreenFont font;
        std::u16string_view text;
    };
    static constexpr Text kTexts[] = {
        {FONT_TITLE, u"POSITION"},    {FONT_TITLE, u"LAP"},         {FONT_NUMBERS, u"/8"},
        {FONT_NUMBERS, u"3"},         {FONT_NUMBERS, u"2"},         {FONT_NUMBERS, u"/3"},
        {FONT_NUMBERS, u"169"},       {FONT_TINY, u"1."},           {FONT_TINY, u"2."},
        {FONT_TINY, u"3."},           {FONT_TINY, u"4."},           {FONT_TINY, u"5."},
        {FONT_TINY, u"6."},           {FONT_TINY, u"7."},           {FONT_TINY, u"8."},
        {FONT_TINY, u"Rusty Nelson"}, {FONT_TINY, u"Dee Railer"},   {FONT_TINY, u"Jenny Piston"},
        {FONT_TINY, u"Max Impact"},   {FONT_TINY, u"Greta Gravel"}, {FONT_TINY, u"Otto Wreck"},
        {FONT_TINY, u"Ivy Skid"},     {FONT_TINY, u"Chip Fender"},
    };

    // Declared first, so the folder exists before the scene is built and outlives it.
    const WorkFolder folder; // the key bindings are saved
    CountingDevice device{1280, 960};
    std::unique_ptr<HudScene> scene;
    size_t pictures = 0, turned = 0;
};

const BenchRegistration displays({"hud-4", []
                                  {
                                      auto shown = std::make_shared<Displays>();
                                      return BenchRow::Sides{[=]
                                                             {
                                                                 shown->Forget();
                                                                 // Each frame shows a later race time than the one
                                                                 // before.
                                                                 shown->scene->race.clock += 20;
                                                                 shown->scene->DrawDisplays();
                                                             },
                                                             [=]
                                                             {
                                                                 shown->Forget();
                                                                 shown->DrawList();
                                                             }};
                                  }});
} // namespace
