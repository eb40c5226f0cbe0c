/*
 * Checks printf-like formatting of wide text and conversion between UTF-16, UTF-8 and single-byte
 * text, including patterns that do not fit their arguments and malformed input.
 */
#include "core/wide_text.h"

#include <gtest/gtest.h>

namespace
{
TEST(WideText, FormatsFillInTheirValues)
{
    const std::u16string wide = u"Straße";
    // In these patterns %s takes wide text and %S narrow text. A conversion that is unknown or has
    // no argument left stays in the result as written, and an excessive width is cut to 256
    // characters.
    const struct
    {
        std::u16string text, expected;
    } cases[] = {
        {FormatWide(u"%d'%02d''%02d", 1, 5, 7), u"1'05''07"},
        {FormatWide(u"%i%% of %u", -3, -1), u"-3% of 4294967295"},
        {FormatWide(u"%5.1f|%-5d|%x", 2.25, 42, 255), u"  2.2|42   |ff"},
        {FormatWide(u"%s:\n%S", wide, "J\xfcrgen"), u"Straße:\nJürgen"},
        {FormatWide(u"%8s|%-8s|%.3s", wide, wide, wide), u"  Straße|Straße  |Str"},
        {FormatWide(u"%c", 'a'), u"a"},
        // A translator's typo must not read beyond the arguments.
        {FormatWide(u"%s %d %n %s", 7, wide), u"7 Straße %n %s"},
        {FormatWide(u"100%", 1), u"100%"},
        {FormatWide(u"%999999999d", 1), std::u16string(255, u' ') + u"1"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(c.text, c.expected) << WideToUtf8(c.text);
}

TEST(WideText, Utf8ConvertsBothWaysAndReplacesMalformedInput)
{
    // The characters take one, two, two, three and four bytes in UTF-8; the last is a surrogate
    // pair in UTF-16.
    const std::u16string text = u"aäß€\U0001F697";
    EXPECT_EQ(WideToUtf8(text), "a\xC3\xA4\xC3\x9F\xE2\x82\xAC\xF0\x9F\x9A\x97");
    EXPECT_EQ(Utf8ToWide(WideToUtf8(text)), text);
    EXPECT_EQ(NarrowText(WidenText("J\xfcrgen")), "J\xfcrgen");

    // truncated, a stray continuation byte, an overlong slash, half of a surrogate pair
    EXPECT_EQ(Utf8ToWide("x\xE2\x82"), u"x\uFFFD\uFFFD");
    // Each bad byte is replaced on its own and decoding resumes at the next one, so the y
    // survives.
    EXPECT_EQ(Utf8ToWide("\x80y"), u"\uFFFDy");
    EXPECT_EQ(Utf8ToWide("\xC0\xAF"), u"\uFFFD\uFFFD");
    EXPECT_EQ(WideToUtf8(std::u16string(1, char16_t{0xD83D}) + u"z"), "\xEF\xBF\xBDz");
}
} // namespace
