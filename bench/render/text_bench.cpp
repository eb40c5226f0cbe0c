/*
 * Times the layout and drawing of a page of text against one hand-made sprite draw for each
 * character. The font is made on the spot: its description and a white picture are written to
 * files and loaded back through the game's own loader. Both sides discard their pixels, so the
 * small target does not matter.
 */
#include "core/file.h"
#include "render/bare_opengl.h"
#include "render/bitmap_font.h"
#include "support/row.h"
#include "support/work_folder.h"
#include "writers/font_writer.h"
#include "writers/tga_writer.h"

#include <cstdlib>

namespace
{
// Every letter is 8 pixels wide.
std::unique_ptr<BitmapFont> LoadFont()
{
    FontSource source;
    source.cellHeight = source.lineAdvance = 12;
    // Covers the 95 printable ASCII characters, from the space to the tilde.
    for (char16_t letter = u' '; letter < u'\x7f'; ++letter)
        source.glyphs[letter] = {0, 0, 1, 1, 0, 8, 8};
    // Has to live until `Load` has read both files, which are named relative to the working
    // directory. The return value is computed before the folder object is destroyed.
    const WorkFolder folder;
    if (!KCORE::WriteWholeFile("letters.font", WriteFont(source)) ||
        !KCORE::WriteWholeFile("letters.tga", WriteTga(16, 16, std::vector<uint32_t>(256, 0xFFFFFFFF))))
        std::abort();
    return BitmapFont::Load("letters.tga", "letters.font");
}

// A page of 1,000 letters, laid out and drawn, compared with one draw for each letter.
const BenchRegistration glyphs({"glyphs", []
                                {
                                    constexpr int kLetters = 1000;
                                    std::shared_ptr<KDX9Device> device = OpenBenchDevice();
                                    std::shared_ptr<BitmapFont> font = LoadFont();
                                    auto bare = std::make_shared<BareOpenGl>();
                                    std::u16string page;
                                    // Every fiftieth character is a line break, which makes 20
                                    // lines of 49 letters.
                                    for (int i = 0; i < kLetters; ++i)
                                        page += i % 50 == 49 ? u'\n' : static_cast<char16_t>(u'a' + i % 26);
                                    return BenchRow::Sides{
                                        [=]
                                        {
                                            DrawWithoutFilling([&] { font->DrawText(page, 0, 0); });
                                            device->Present();
                                        },
                                        [=]
                                        {
                                            DrawWithoutFilling(
                                                [&]
                                                {
                                                    bare->Run(
                                                        [&]
                                                        {
                                                            for (int i = 0; i < kLetters; ++i)
                                                                bare->DrawSprite(i, i % 50 * 8, i / 50 * 12,
                                                                                 8);
                                                        });
                                                });
                                        }};
                                }});
} // namespace
