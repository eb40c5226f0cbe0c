#include "career/high_scores.h"

#include <gtest/gtest.h>

#include <cstring>

TEST(HighScores, RankByTheRulesOfEachTable)
{
    HighScoreManager scores;
    EXPECT_EQ(scores.AddRacingScore(0, 5000, 1, u"first", true), 0);
    EXPECT_EQ(scores.AddRacingScore(0, 5000, 1, u"as fast, but later", true), 1);
    EXPECT_EQ(scores.AddRacingScore(0, 4000, 1, u"only asking", false), 0);
    EXPECT_EQ(scores.GetRacingScore(0, 0)->time, 5000);

    EXPECT_EQ(scores.AddSurvivalDerbyScore(0, 100, 2, 0, u"a"), 0);
    EXPECT_EQ(scores.AddSurvivalDerbyScore(0, 100, 3, 0, u"more wrecks"), 0);

    constexpr int kFieldGoal = 10, kStoneSkipping = 4, kCurling = 1;
    EXPECT_EQ(scores.AddStuntScore(kFieldGoal, 0.0f, 0, 0, u"none", true), -1);
    EXPECT_EQ(scores.AddStuntScore(kFieldGoal, 7.5f, 0, 0, u"slow", true), 0);
    EXPECT_EQ(scores.AddStuntScore(kFieldGoal, 5.0f, 0, 0, u"fast", true), 0);
    EXPECT_EQ(scores.AddStuntScore(kStoneSkipping, 9.0f, 1, 0, u"nine", true), 0);
    EXPECT_EQ(scores.AddStuntScore(kStoneSkipping, 9.0f, 2, 0, u"nine, more skips", true), 0);
    EXPECT_EQ(scores.AddStuntScore(kStoneSkipping, 9.0f, 1, 0, u"nine again", true), 2);
    scores.AddStuntScore(kCurling, 3.0f, 0, 0, u"c", true);
    EXPECT_EQ(scores.GetStuntScore(0, 0)->score, 3.0f);

    EXPECT_EQ(scores.AddRacingScore(40, 1, 0, u"", true), -1);
    EXPECT_EQ(scores.GetRacingScore(0, 10), nullptr);
}

TEST(HighScores, SurviveTheirBlockAndRefuseForeignOnes)
{
    HighScoreManager scores;
    scores.AddWreckingDerbyScore(2, 900, 3, u"A name that is far too long", true);
    Bytes block(HighScoreManager::kBlockSize);
    ASSERT_EQ(scores.SaveToBlock(block), HighScoreManager::kBlockSize);

    HighScoreManager loaded;
    ASSERT_EQ(loaded.LoadFromBlock(block), HighScoreManager::kBlockSize);
    EXPECT_EQ(loaded.GetWreckingDerbyScore(2, 0)->points, 900);
    EXPECT_EQ(std::u16string(loaded.GetWreckingDerbyScore(2, 0)->name.units), u"A name that is ");

    Bytes foreign = block;
    foreign[0] = std::byte{1};
    EXPECT_EQ(loaded.LoadFromBlock(foreign), 0u); // the tables stay
    EXPECT_EQ(loaded.GetWreckingDerbyScore(2, 0)->points, 900);
    block.back() = std::byte{1};
    EXPECT_EQ(loaded.LoadFromBlock(block), 0u); // half a block: start anew
    EXPECT_EQ(loaded.GetWreckingDerbyScore(2, 0)->points, 0);
}
