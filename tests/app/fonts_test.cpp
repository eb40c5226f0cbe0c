#include "app/fonts.h"
#include "core/file.h"
#include "support/counting_device.h"
#include "support/scripts.h"
#include "support/work_folder.h"
#include "writers/font_writer.h"

#include <gtest/gtest.h>

namespace
{
TEST(Fonts, AreListedInAScript)
{
    const WorkFolder folder;
    const CountingDevice device(1920, 1080);
    constexpr std::string_view kFile = "assert(ScreenWidth == 1920 and ScreenHeight == 1080)\n"
                                       "Fonts = {\n"
                                       "  DataPath = { Texture = 'x.tga', Data = 'x.font' },\n"
                                       "  Small = { Texture = 'a.tga', Data = 'a.font', TopPadding = 3 },\n"
                                       "  Numbers = { Texture = 'a.tga', Data = 'missing.font' },\n"
                                       "  Old = { Texture = 'old.tga', Data = 'old.font' } }\n";
    Bytes font = WriteFont({});
    ASSERT_TRUE(KCORE::WriteWholeFile("fonts.ked", std::as_bytes(std::span(kFile))));
    ASSERT_TRUE(KCORE::WriteWholeFile("a.font", font));
    font[0] = std::byte{3};
    ASSERT_TRUE(KCORE::WriteWholeFile("old.font", font));

    AcquireFonts();
    ScriptState state;
    BitmapFont::globalScale = 7;
    GetFonts()->AddAllFonts(state, "fonts.ked");
    EXPECT_EQ(BitmapFont::globalScale, 1);
    BitmapFont* small = GetFonts()->FindFont("Small");
    ASSERT_TRUE(small);
    EXPECT_EQ(GetFonts()->FindFont("Numbers"), small); // the same letters
    EXPECT_EQ(small->topPadding, 3);
    for (const char* name : {"DataPath", "Old", "small"})
        EXPECT_EQ(GetFonts()->FindFont(name), nullptr) << name;
    EXPECT_EQ(scripts::Evaluate(state, "GetFont('Small') == GetFont('Numbers')"), "true");
    EXPECT_EQ(scripts::Evaluate(state, "GetFont('Small') == GetFont('Old')"), "false");

    // Another script state gets the functions and the table, but no font is loaded twice.
    ScriptState later;
    GetFonts()->AddAllFonts(later, "fonts.ked");
    scripts::Execute(later, "SetGlobalFontScale(0.5) AddFont('Title', Fonts.Small.Texture, '', 0)");
    EXPECT_EQ(GetFonts()->FindFont("Title"), small);
    EXPECT_EQ(BitmapFont::globalScale, 0.5f);
    BitmapFont::globalScale = 1;
    ReleaseFonts();
}
} // namespace
