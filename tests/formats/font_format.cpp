#include "formats/format.h"
#include "render/bitmap_font.h"
#include "support/counting_device.h"
#include "writers/font_writer.h"

namespace
{
const FormatRegistration font({
    "font",
    []
    {
        FontSource source;
        source.glyphs = {{u'a', {0, 0, 1, 1, 0, 8, 9}}, {u'b', {0, 0, 1, 1, 0, 8, 9}}};
        return WriteFont(source);
    },
    [](ByteView bytes)
    {
        CountingDevice device;
        if (const auto font = BitmapFont::Load("font.tga", FileWith(bytes)))
            font->DrawText(u"abc", 0, 0);
    },
});
} // namespace
