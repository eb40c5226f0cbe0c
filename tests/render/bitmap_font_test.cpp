#include "core/wide_text.h"
#include "support/fatal.h"
#include "support/letters.h"
#include "support/work_folder.h"

#include <gmock/gmock.h>

namespace
{
using testing::ElementsAre;
using testing::IsEmpty;

class BitmapFontTest : public testing::Test
{
protected:
    std::vector<std::string> Lines() { return TakeLines(device_); }

    WorkFolder folder_;
    CountingDevice device_;
    std::unique_ptr<BitmapFont> font_ = LoadLetters(WriteFont(TestLetters()));
};

TEST_F(BitmapFontTest, AlignsEachLine)
{
    const struct
    {
        uint32_t flags;
        std::vector<std::string> lines;
    } rows[] = {
        {TEXT_LEFT, {"100,50 abc", "100,65 a"}},
        {TEXT_CENTRED, {"85,50 abc", "95,65 a"}},
        {TEXT_RIGHT, {"70,50 abc", "90,65 a"}},
    };
    for (const auto& row : rows)
    {
        font_->DrawString(100, 50, row.flags, 0, u"abc\na");
        EXPECT_EQ(Lines(), row.lines);
        font_->style.flags = row.flags;
        font_->DrawText(u"abc\na", 100, 50);
        EXPECT_EQ(Lines(), row.lines);
        font_->style.flags = 0;
    }
}

TEST_F(BitmapFontTest, EndsWithDotsWhereItIsCutOff)
{
    font_->topPadding = 3;
    const struct
    {
        float width;
        const char16_t* text;
        const char* drawn;
    } rows[] = {
        {61, u"abcdef", "0,3 abcdef"}, {60, u"abcdef", "0,3 abcd..."}, {42, u"abcdef", "0,3 abc..."},
        {5, u"abcdef", "0,3 ..."},     {0, u"abcdef", "0,3 abcdef"},
    };
    for (const auto& row : rows)
    {
        font_->DrawString(0, 0, TEXT_CLIPPED, row.width, row.text);
        EXPECT_THAT(Lines(), ElementsAre(row.drawn)) << row.width;
    }
}

TEST_F(BitmapFontTest, WrapsBetweenWords)
{
    const struct
    {
        const char16_t* text;
        std::vector<std::string> lines;
    } rows[] = {
        {u"aa bb cc", {"5,0 aa bb", "7,12 cc"}},
        {u"aa bbb", {"5,0 aa", "7,12 bbb"}}, // a line that fills the width exactly is too wide
        {u"abcdefgh a", {"5,0 abcdefgh", "7,12 a"}},
        {u"a abcdefgh", {"5,0 a", "7,12 abcdefgh"}},
        {u"a\nb\n\nc  ", {"5,0 a", "7,12 b", "11,36 c"}},
        {u" \n ", {}},
    };
    for (const auto& row : rows)
    {
        font_->DrawWrapped(row.text, 5, 0, 60, 2);
        EXPECT_EQ(Lines(), row.lines) << WideToUtf8(row.text);
    }
}

TEST_F(BitmapFontTest, MeasuresWhatItDraws)
{
    const struct
    {
        const char16_t* text;
        float width, height;
        float skippingCodes;
    } rows[] = {
        {u"", 0, 12, 0},       {u"ai", 16, 12, 16},  {u"a\nbbb\nc", 30, 42, 30},
        {u"#12a", 40, 12, 10}, {u"#1a", 30, 12, 10}, {u"##", 20, 12, 10},
        {u"#a#", 30, 12, 30},  {u"##1", 30, 12, 20}, {u"\u4e2d", 10, 12, 10},
    };
    for (const auto& row : rows)
    {
        const BitmapFont::Size size = font_->MeasureText(row.text);
        EXPECT_EQ(size.width, row.width) << WideToUtf8(row.text);
        EXPECT_EQ(size.height, row.height) << WideToUtf8(row.text);
        EXPECT_EQ(font_->MeasureText(row.text, false, true).width, row.skippingCodes) << WideToUtf8(row.text);
    }
    EXPECT_EQ(font_->MeasureText(u"a\nbbb", true).width, 10);
}

TEST_F(BitmapFontTest, FollowsItsScales)
{
    BitmapFont::globalScale = 0.5f;
    font_->style.scaleX = 4;
    font_->style.scaleY = 6;
    font_->style.spacing = 1;
    font_->DrawText(u"ia\na", 0, 0);
    const auto& quads = device_.quads;
    ASSERT_EQ(quads.size(), 3u);
    EXPECT_EQ(quads[0][0].x, 2); // its gap
    EXPECT_EQ(quads[0][2].x, 10);
    EXPECT_EQ(quads[0][2].y, 36);
    EXPECT_EQ(quads[1][0].x, 14);
    EXPECT_EQ(quads[2][0].y, 45);
    BitmapFont::globalScale = 1;
}

// A third of a unit is not a whole number of pixels, but letter positions are.
TEST_F(BitmapFontTest, KeepsLettersEquallyFarApart)
{
    BitmapFont::globalScale = 1.0f / 3;
    font_->style.scaleX = 2.1f;
    font_->DrawText(std::u16string(40, u'a'), 0.5f, 0);
    for (size_t i = 0; i < 40; ++i)
        EXPECT_EQ(device_.quads[i][0].x, 1 + 7.0f * static_cast<float>(i));
    BitmapFont::globalScale = 1;
}

TEST_F(BitmapFontTest, ShadesEachLineFromLeftToRight)
{
    font_->style.gradient = true;
    font_->style.gradientLeft = 0xFF000000;
    font_->style.gradientRight = 0xFF0000C8;
    font_->DrawText(u"ab\na", 0, 0);
    const auto shades = [this](size_t i)
    {
        const auto& q = device_.quads.at(i);
        EXPECT_EQ(q[0].colour, q[3].colour);
        EXPECT_EQ(q[1].colour, q[2].colour);
        return std::pair(q[0].colour & 255, q[1].colour & 255);
    };
    EXPECT_EQ(shades(0), std::pair(0u, 100u));
    EXPECT_EQ(shades(1), std::pair(100u, 200u));
    EXPECT_EQ(shades(2), std::pair(0u, 200u));
}

TEST_F(BitmapFontTest, DrawsAPageAtOnce)
{
    std::u16string page;
    for (int i = 0; i < 500; ++i)
        page += u"a b ";
    font_->DrawWrapped(page, 0, 0, 200);
    EXPECT_EQ(device_.materials, 1);
    EXPECT_EQ(device_.quads.size(), 2000u - 100); // no space between lines
}

TEST_F(BitmapFontTest, RefusesInvalidFiles)
{
    FontSource source = TestLetters();
    Bytes file = WriteFont(source);
    file[0] = std::byte{4};
    EXPECT_EQ(LoadLetters(file), nullptr);

    source.glyphs.clear();
    file = WriteFont(source);
    constexpr size_t kMap = 22, kCount = kMap + 2;
    file[kMap] = std::byte{200}; // a glyph that does not exist
    const auto font = LoadLetters(file);
    font->DrawText(std::u16string(1, u'\0'), 0, 0);
    EXPECT_THAT(Lines(), ElementsAre("0,0 ?"));
    file[kCount] = std::byte{0};
    EXPECT_FATAL(LoadLetters(file), "got none");
}
} // namespace
