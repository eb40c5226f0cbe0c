#include "render/text_effects.h"
#include "support/letters.h"
#include "support/work_folder.h"

#include <gmock/gmock.h>

namespace
{
using testing::ElementsAre;
using testing::IsEmpty;

class TextEffects : public testing::Test
{
protected:
    struct Drawn
    {
        float left, width;
        int alpha;
        bool operator==(const Drawn&) const = default;
    };

    // Draws "ab" this many seconds into an effect that takes 2: one second for each letter.
    std::vector<Drawn> At(float seconds, TextEffect effect, uint32_t alignment = TEXT_LEFT)
    {
        const int id = list_.Add();
        list_.Restart(id, effect, 2.0f);
        list_.currentTime += seconds;
        font_->style.flags = alignment;
        const FontStyle before = font_->style;
        isOver_ = list_.DrawText(id, 100, 50, u"ab", *font_);
        EXPECT_EQ(font_->style.scaleX, before.scaleX);
        EXPECT_EQ(font_->style.flags, before.flags);
        std::vector<Drawn> letters;
        for (const auto& quad : device_.quads)
            letters.push_back({quad[0].x, quad[1].x - quad[0].x, static_cast<int>(quad[0].colour >> 24)});
        device_.quads.clear();
        list_.Remove(id);
        return letters;
    }

    WorkFolder folder_;
    CountingDevice device_;
    std::unique_ptr<BitmapFont> font_ = LoadLetters(WriteFont(TestLetters()));
    TextEffectList list_;
    bool isOver_ = false;
};

TEST_F(TextEffects, TypeLetterAfterLetter)
{
    EXPECT_THAT(At(0, TextEffect::TypeIn), IsEmpty());
    // Halfway through its animation, a letter is 1.75 times as large, around its own centre.
    EXPECT_THAT(At(0.5f, TextEffect::TypeIn), ElementsAre(Drawn{96, 18, 128}));
    EXPECT_THAT(At(1.5f, TextEffect::TypeIn), ElementsAre(Drawn{100, 10, 255}, Drawn{106, 18, 128}));
    EXPECT_FALSE(isOver_);
    EXPECT_THAT(At(2, TextEffect::TypeIn), ElementsAre(Drawn{100, 10, 255}, Drawn{110, 10, 255}));
    EXPECT_TRUE(isOver_);
    EXPECT_THAT(At(2, TextEffect::TypeIn, TEXT_CENTRED),
                ElementsAre(Drawn{90, 10, 255}, Drawn{100, 10, 255}));
}

TEST_F(TextEffects, ZoomAroundTheMiddle)
{
    for (const uint32_t alignment : {TEXT_LEFT, TEXT_CENTRED, TEXT_RIGHT})
    {
        const float left = alignment == TEXT_LEFT ? 100 : alignment == TEXT_CENTRED ? 90 : 80;
        EXPECT_THAT(At(2, TextEffect::ZoomIn, alignment),
                    ElementsAre(Drawn{left, 10, 255}, Drawn{left + 10, 10, 255}));
    }
    // Halfway through, both are 1.75 times as large; one fades in and the other out.
    EXPECT_THAT(At(1, TextEffect::ZoomIn, TEXT_CENTRED),
                ElementsAre(Drawn{83, 18, 128}, Drawn{100, 18, 128}));
    EXPECT_THAT(At(1, TextEffect::ZoomOut, TEXT_CENTRED),
                ElementsAre(Drawn{83, 18, 128}, Drawn{100, 18, 128}));
    EXPECT_THAT(At(0, TextEffect::ZoomOut), ElementsAre(Drawn{100, 10, 255}, Drawn{110, 10, 255}));
    EXPECT_THAT(At(1.5f, TextEffect::Sweep), ElementsAre(Drawn{100, 10, 255}, Drawn{110, 11, 127}));
}

TEST_F(TextEffects, StayAtTheirEndUntilTheyStop)
{
    const int first = list_.Add(), second = list_.Add();
    list_.Remove(first);
    list_.Restart(second, TextEffect::ZoomIn, 1);
    EXPECT_FALSE(list_.DrawText(second, 0, 0, u"a", *font_));
    list_.currentTime = 5;
    EXPECT_TRUE(list_.DrawText(second, 0, 0, u"a", *font_));
    EXPECT_TRUE(list_.DrawText(second, 0, 0, u"a", *font_));
    list_.Stop(second);
    EXPECT_FALSE(list_.DrawText(second, 0, 0, u"a", *font_));
    EXPECT_FALSE(list_.DrawText(first, 0, 0, u"a", *font_));
    EXPECT_NE(list_.Add(), first);

    // Without a duration or a text, nothing happens.
    list_.Restart(second, TextEffect::TypeIn, 0);
    device_.quads.clear();
    EXPECT_FALSE(list_.DrawText(second, 0, 0, u"ab", *font_));
    list_.SetEffect(second, TextEffect::Sweep, 1);
    list_.DrawText(second, 0, 0, u"", *font_);
    EXPECT_THAT(device_.quads, IsEmpty());
}

TEST_F(TextEffects, BreakLinesBetweenWords)
{
    const int id = list_.Add();
    list_.Restart(id, TextEffect::TypeIn, 1);
    list_.currentTime = 1;
    list_.DrawText(id, 0, 0, u"ab cd\ne", *font_, 30);
    EXPECT_THAT(TakeLines(device_), ElementsAre("0,0 ab", "0,12 cd", "0,24 e"));
    EXPECT_EQ(font_->Wrap(u"ab cd ef\n\ng", 55), u"ab cd\nef\n\ng");
}
} // namespace
