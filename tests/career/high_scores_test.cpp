#include "career_world.h"
#include "support/scripts.h"

#include <gtest/gtest.h>

TEST(HighScores, RankByTheRulesOfEachTable)
{
    HighScoreManager scores;
    EXPECT_EQ(scores.AddRacingScore(0, 5000, 1, u"first", true), 0);
    EXPECT_EQ(scores.AddRacingScore(0, 5000, 1, u"as fast, but later", true), 1);
    EXPECT_EQ(scores.AddRacingScore(0, 4000, 1, u"only asking", false), 0);
    EXPECT_EQ(scores.GetRacingScore(0, 0)->time, 5000);

    for (int seconds = 10; seconds > 0; --seconds) // fills a table
        scores.AddRacingScore(1, seconds * 1000, 1, u"", true);
    EXPECT_EQ(scores.AddRacingScore(1, 9500, 1, u"better than the tenth", true), 9);
    EXPECT_EQ(scores.AddRacingScore(1, 9500, 1, u"as fast, but later", true), -1);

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
    EXPECT_EQ(loaded.LoadFromBlock(foreign), 0u); // the tables are kept
    EXPECT_EQ(loaded.GetWreckingDerbyScore(2, 0)->points, 900);
    block.back() = std::byte{1};
    EXPECT_EQ(loaded.LoadFromBlock(block), 0u); // half a block: starts from scratch
    EXPECT_EQ(loaded.GetWreckingDerbyScore(2, 0)->points, 0);
}

TEST(HighScores, TellScriptsWhoHoldsARank)
{
    CareerWorld world;
    HighScoreManager& scores = *GetHighScoreManager();
    scores.racingLevels = {1, 4};
    scores.derbyLevels = {2};
    scores.AddRacingScore(1, 61000, 3, u"Ann", true);
    scores.AddWreckingDerbyScore(0, 700, 0, u"Bob", true);
    scores.AddStuntScore(10, 5.5f, 0, 0, u"Cid", true);
    const std::pair<const char*, const char*> lines[] = {
        {"GetRacingHighScore(4, 0, 1).laptime", "61000"},
        {"GetRacingHighScore(4, 0, 1).carid", "3"},
        {"GetRacingHighScore(4, 0, 1).valid", "true"},
        {"GetRacingHighScore(4, 0, 2).valid", "nil"}, // nobody
        {"GetRacingHighScore(4, 0, 0).valid", "nil"}, // no such rank
        {"GetRacingHighScore(4, 0, 11).valid", "nil"},
        {"GetRacingHighScore(2, 0, 1).valid", "nil"}, // no race
        {"GetWreDerbyHighScore(2, 0, 1).points", "700"},
        {"GetSurDerbyHighScore(2, 0, 1).valid", "nil"},
        {"GetStuntHighScore(10, 1).score", "5.5"},
        {"GetStuntHighScore(10, 2).valid", "nil"},
        {"GetStuntHighScore(15, 1).valid", "nil"},
    };
    for (const auto& [call, answer] : lines)
        EXPECT_EQ(scripts::Evaluate(CareerRun::Scripts(), std::string("HighScoreManager:") + call), answer)
            << call;
}
