#include "core/file.h"
#include "render/bare_opengl.h"
#include "render/bitmap_font.h"
#include "support/row.h"
#include "writers/font_writer.h"
#include "writers/tga_writer.h"

#include <cstdlib>
#include <filesystem>

namespace
{
// Every letter is 8 pixels wide.
std::unique_ptr<BitmapFont> LoadFont()
{
    FontSource source;
    source.cellHeight = source.lineAdvance = 12;
    for (char16_t letter = u' '; letter < u'\x7f'; ++letter)
        source.glyphs[letter] = {0, 0, 1, 1, 0, 8, 8};
    const std::string path = std::filesystem::temp_directory_path() / "rallion2_bench_font";
    if (!KCORE::WriteWholeFile(path + ".font", WriteFont(source)) ||
        !KCORE::WriteWholeFile(path + ".tga", WriteTga(16, 16, std::vector<uint32_t>(256, 0xFFFFFFFF))))
        std::abort();
    auto font = BitmapFont::Load(path + ".tga", path + ".font");
    for (const char* ending : {".font", ".tga"})
        std::filesystem::remove(path + ending);
    return font;
}

// A page of 1,000 letters, laid out and drawn, compared with one draw for each letter.
const BenchRegistration glyphs({"glyphs", []
                                {
                                    constexpr int kLetters = 1000;
                                    std::shared_ptr<KDX9Device> device = OpenBenchDevice();
                                    std::shared_ptr<BitmapFont> font = LoadFont();
                                    auto bare = std::make_shared<BareOpenGl>();
                                    std::u16string page;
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
