#include "app/event_manager.h"
#include "app/race_records.h"
#include "app/race_status.h"
#include "career/high_scores.h"
#include "core/mersenne_twister.h"
#include "race/derby_mode.h"
#include "race/hunter_prey_mode.h"
#include "race/race_event.h"
#include "race/race_mode.h"
#include "support/database.h"
#include "vehicle/player.h"
#include "world/track_ai.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using testing::ElementsAre;

namespace
{
class ComputerDriver : public Player
{
public:
    using Player::Player;
    PlayerType GetType() const override { return PLAYERTYPE_AI; }
};

// An event without a track: the first players are human, and everything happens through events.
class Event
{
public:
    Event(int rules, int humans, int computers, int laps, int derbyType = DERBY_NONE)
    {
        event.race = {.level = 1, .laps = laps};
        event.level.rules = rules;
        event.level.derbyType = derbyType;
        status = event.MakeStatus();
        GetHighScoreManager()->racingLevels = GetHighScoreManager()->derbyLevels = {1};
        for (int i = 1; i <= humans + computers; ++i)
        {
            players.push_back(i <= humans ? std::make_unique<Player>(i)
                                          : std::make_unique<ComputerDriver>(i));
            players.back()->startPosition = i;
        }
        mode = GameMode::Create(event, results);
        mode->CreateScores(humans + computers, laps, players);
        GetEventManager()->AddListener(Hear, EVENTTYPE_RACE | EVENTTYPE_PLAYER, this);
        Tell(EVENT_COUNTDOWN_SET, 3000);
    }
    ~Event() { GetEventManager()->RemoveListener(Hear); }

    void Tell(EventId id, int player, int32_t time = 0, int32_t data = 0)
    {
        GetEventManager()->SendEvent({.id = id, .arg = player, .time = time, .data = data});
    }
    void Update(int32_t clock)
    {
        mode->Update(clock);
        GetEventManager()->Dispatch(10);
    }
    int Count(int id) const { return static_cast<int>(std::ranges::count(heard, id, &GameEvent::id)); }

    std::vector<int> Places() const
    {
        std::vector<int> places;
        for (int i = 1; const PlayerScore* score = mode->FindScore(i); ++i)
            places.push_back(score->position);
        return places;
    }
    template <typename Score> Score& ScoreOf(int player)
    {
        return static_cast<Score&>(*mode->FindScore(player));
    }

private:
    static void Hear(const GameEvent* event, void* self)
    {
        static_cast<Event*>(self)->heard.push_back(*event);
    }

    struct Services
    {
        Services()
        {
            AcquireEventManager();
            AcquireHighScoreManager();
            AcquireTrackAI();
        }
        ~Services()
        {
            ReleaseTrackAI();
            ReleaseHighScoreManager();
            ReleaseEventManager();
        }
    };
    Services services_;
    TestDatabase database_{
        R"(Settings { Races {} HunterPrey { int HunterChangeTime = 2000; int PreyChangeTime = 3000 }
        Derbies {} })"};

public:
    RaceStatus status;
    RaceStatusOwner statusOwner{status};
    RaceEvent event;
    PostRace results;
    std::vector<std::unique_ptr<Player>> players;
    std::unique_ptr<GameMode> mode;
    std::vector<GameEvent> heard;
};
} // namespace

TEST(RaceMode, TheGridRanksUntilProgressDoesAndEqualsShareAPlace)
{
    Event race(GR_RACE, 1, 3, 3);
    race.Update(0);
    EXPECT_THAT(race.Places(), ElementsAre(1, 2, 3, 4));

    const float metres[] = {50, 80, 80, 20};
    for (int player = 1; player <= 4; ++player)
        race.Tell(EVENT_PLAYER_PROGRESS, player, 1000, EventFloat(metres[player - 1]));
    race.Update(1000);
    EXPECT_THAT(race.Places(), ElementsAre(3, 1, 1, 4));
    EXPECT_EQ(race.mode->FindScore(2)->visualPosition, 1);
    EXPECT_EQ(race.mode->FindScore(3)->visualPosition, 2);
}

TEST(RaceMode, EndsWithTheLastHumanAndGivesTheOthersTheirTimes)
{
    Event race(GR_RACE, 1, 3, 2);
    for (int player = 1; player <= 4; ++player)
        race.Tell(EVENT_PLAYER_LAP, player, 40'000 + player * 100, 1);
    race.Tell(EVENT_PLAYER_WRECKED, 3, 50'000);
    race.Update(50'000);
    EXPECT_EQ(race.Count(EVENT_PLAYER_OUT), 1);
    EXPECT_EQ(race.Count(EVENT_RACE_OVER), 0);

    race.Tell(EVENT_PLAYER_LAP, 1, 79'000, 2);
    race.Tell(EVENT_PLAYER_FINISHED, 1, 79'000);
    race.players[3]->progress.lap = 2; // crossed the line in the same frame
    race.players[3]->progress.lapStart = 79'500;
    race.Update(79'510);
    EXPECT_EQ(race.Count(EVENT_RACE_OVER), 1);
    const PostRace& results = race.results;
    EXPECT_EQ(results.result, RESULT_FINISHED);
    EXPECT_EQ(results.finishTime[0], 79'000);
    EXPECT_GT(results.finishTime[1], 79'000);
    EXPECT_EQ(results.finishTime[3], 79'500);
    EXPECT_EQ(results.fastestLapTime[3], 39'100);
    EXPECT_EQ(results.playerPosition[0], 1);
    EXPECT_EQ(results.playerPosition[2], 4) << "the wrecked car comes last";
    EXPECT_EQ(results.fastestLapTime[0], 38'900);
    EXPECT_EQ(results.fastestLapId, 1);
}

// Friends need not wait for each other; fourth place, and the last of a small field, get no podium.
TEST(RaceMode, TheFirstThreeAreToldAsTheyFinish)
{
    struct Case
    {
        int humans, computers, winners; // computer drivers who have finished already
        std::vector<int> places;        // of the humans, in the order they are announced
    };
    for (const Case& c : {Case{1, 7, 0, {1}}, Case{1, 7, 2, {3}}, Case{1, 7, 3, {}}, Case{2, 0, 0, {1}},
                          Case{2, 4, 1, {2, 3}}, Case{1, 0, 0, {}}})
    {
        Event race(GR_RACE, c.humans, c.computers, 1);
        race.Update(0);
        EXPECT_EQ(race.Count(EVENT_PLAYER_ON_PODIUM), 0) << "nobody has won on the grid";
        for (int i = 0; i < c.winners; ++i)
            race.Tell(EVENT_PLAYER_FINISHED, c.humans + 1 + i, 40'000 + i);
        std::vector<int> places;
        for (int human = 1; human <= c.humans; ++human)
        {
            race.heard.clear();
            race.Tell(EVENT_PLAYER_FINISHED, human, 50'000 + human);
            race.Update(50'010 + human);
            for (const GameEvent& event : race.heard)
                if (event.id == EVENT_PLAYER_ON_PODIUM && event.arg == human)
                    places.push_back(event.data);
        }
        EXPECT_EQ(places, c.places) << c.humans << " humans, " << c.winners << " before them";
    }
}

// Otherwise three friends would wait for one who has gone home.
TEST(RaceMode, SplitScreenFriendsWaitForHalfTheWinnersTime)
{
    struct Case
    {
        int mode;
        int32_t first, limit; // ms; negative if there is none
    };
    for (const Case& c : {Case{GM_SPLITSCREEN, 180'000, 270'000}, Case{GM_SPLITSCREEN, 50'000, 110'000},
                          Case{GM_SINGLE_RACE, 180'000, -1}})
    {
        Event race(GR_RACE, 2, 2, 1);
        race.status.mode = c.mode;
        // Computer drivers put nobody under time pressure.
        race.Tell(EVENT_PLAYER_FINISHED, 3, c.first - 5000);
        race.Tell(EVENT_PLAYER_FINISHED, 1, c.first);
        race.Update(c.first);
        EXPECT_EQ(race.mode->GetRemainingTime(), c.limit < 0 ? -1 : c.limit - c.first);
        if (c.limit < 0)
            continue;
        const auto step = [&](int32_t clock)
        {
            for (const auto& score : race.mode->Scores())
                score->CheckFrame(clock);
            race.Update(clock);
            race.Update(clock);
        };
        step(c.limit - 1);
        EXPECT_EQ(race.Count(EVENT_RACE_OVER), 0);
        step(c.limit);
        EXPECT_EQ(race.Count(EVENT_RACE_OVER), 1);
        EXPECT_TRUE(race.mode->FindScore(2)->IsOut());
        EXPECT_TRUE(race.mode->FindScore(4)->IsFinished()) << "has an extrapolated time";
        EXPECT_EQ(race.results.result, RESULT_FINISHED);
        EXPECT_THAT(race.Places(), ElementsAre(2, 4, 1, 3));
        race.Tell(EVENT_RACE_RESTART, 0);
        EXPECT_EQ(race.mode->GetRemainingTime(), -1);
    }
}

TEST(RaceMode, AComputerDriverHardlyBeatsTheFastestLap)
{
    Event race(GR_RACE, 1, 2, 20);
    race.Tell(EVENT_PLAYER_LAP, 1, 60'000, 1);
    race.Tell(EVENT_PLAYER_LAP, 2, 57'000, 1);
    const int limited = race.ScoreOf<RacePlayerScore>(2).GetBestLap();
    EXPECT_TRUE(limited > 58'000 && limited < 60'000) << limited;
    race.Tell(EVENT_PLAYER_LAP, 1, 85'000, 2);
    EXPECT_EQ(race.ScoreOf<RacePlayerScore>(1).GetBestLap(), 25'000) << "a human may";

    for (int lap = 3; lap <= 20; ++lap)
        race.Tell(EVENT_PLAYER_LAP, 1, 85'000 + lap * 1000, lap);
    EXPECT_EQ(race.ScoreOf<RacePlayerScore>(1).GetLapTime(20), 1000);
}

TEST(RaceMode, OffersALapToTheHighScoresWithoutEnteringIt)
{
    Event race(GR_RACE, 1, 0, 3);
    race.Tell(EVENT_PLAYER_LAP, 1, 60'000, 1);
    race.Tell(EVENT_PLAYER_LAP, 1, 125'000, 2); // slower
    race.Update(125'000);
    EXPECT_EQ(race.Count(EVENT_PLAYER_HIGH_SCORE), 1);
    EXPECT_EQ(race.Count(EVENT_PLAYER_TRACK_RECORD), 1);
    EXPECT_EQ(race.players[0]->bestLap, 60'000);
    EXPECT_EQ(GetHighScoreManager()->GetRacingScore(0, 0)->time, HighScoreManager::kNoTime);
}

TEST(RaceMode, AnnouncesNoRecordThatWillNotBeEntered)
{
    Event race(GR_RACE, 2, 0, 3);
    race.status.mode = GM_SPLITSCREEN;
    race.Tell(EVENT_PLAYER_LAP, 1, 60'000, 1);
    race.Update(60'000);
    EXPECT_EQ(race.Count(EVENT_PLAYER_FASTEST_LAP), 1);
    EXPECT_EQ(race.Count(EVENT_PLAYER_TRACK_RECORD), 0);
}

TEST(GameMode, AnEventAbandonedBeforeItsStartHasNoPlaces)
{
    Event race(GR_RACE, 1, 1, 3);
    race.Tell(EVENT_RACE_RESTART, 0);
    race.mode->Finish(false);
    EXPECT_EQ(race.results.result, RESULT_ABORTED);
    EXPECT_EQ(race.results.playerPosition[0], 0);
}

TEST(GameMode, AwardsGoToTheFirstOfEquals)
{
    Event race(GR_RACE, 1, 2, 3);
    EXPECT_EQ(race.mode->FindBestWrecker(), 0);
    for (const int player : {2, 3})
        race.Tell(EVENT_PLAYER_WRECKED_OTHER, player);
    for (int i = 0; i < 2000; ++i)
        race.Tell(EVENT_PLAYER_WHAMMO, 1);
    race.Tell(EVENT_PLAYER_BLAST_OUT, 3);
    EXPECT_EQ(race.mode->FindBestWrecker(), 2);
    EXPECT_EQ(race.mode->FindBlastMaster(), 3) << "one hard hit counts more than many soft ones";
}

TEST(DerbyMode, TheLastOneStandingWinsAndPlacesPayTheirBonus)
{
    Event derby(GR_DERBY, 1, 3, 1, DERBY_WRECKING);
    const auto step = [&derby](int32_t clock)
    {
        for (int player = 1; player <= 4; ++player)
            derby.mode->FindScore(player)->CheckFrame(clock);
        derby.Update(clock);
    };
    step(1000);
    derby.Tell(EVENT_PLAYER_DEALT_DAMAGE, 1, 1500, EventFloat(0.255f));
    derby.Tell(EVENT_PLAYER_WRECKED_OTHER, 1, 1500);
    for (const int player : {4, 3})
    {
        derby.Tell(EVENT_PLAYER_WRECKED, player, 10'000 - player * 1000);
        step(10'010 - player * 1000);
    }
    const auto& first = derby.ScoreOf<DerbyPlayerScore>(1);
    EXPECT_EQ(first.rankPoints, 20) << "two are left and share second place";
    derby.Tell(EVENT_PLAYER_WRECKED, 2, 9000);
    step(9010);
    EXPECT_TRUE(first.IsFinished());
    EXPECT_EQ(first.GetTotal(), 2 + 10 + 30);
    EXPECT_EQ(derby.results.derbyRankPoints[1], 20);
    EXPECT_EQ(derby.results.derbyRankPoints[2], 10);
    EXPECT_EQ(derby.results.result, RESULT_FINISHED);
    EXPECT_EQ(derby.Count(EVENT_RACE_OVER), 1);
    EXPECT_EQ(derby.Count(EVENT_PLAYER_WRECKED), 3) << "nothing is told twice";
}

TEST(DerbyMode, PassiveDriversAreOutAfterAWhile)
{
    Event derby(GR_DERBY, 1, 2, 1, DERBY_LMS);
    derby.Tell(EVENT_PLAYER_CONTACT, 1, 5000, 2);
    for (int player = 1; player <= 3; ++player)
        derby.mode->FindScore(player)->CheckFrame(40'010);
    derby.Update(40'010);
    EXPECT_EQ(derby.Count(EVENT_PLAYER_RACE_OVER), 1) << "a computer driver is told, too";
    EXPECT_FALSE(derby.mode->FindScore(2)->IsOut());
    EXPECT_TRUE(derby.mode->FindScore(3)->IsOut());
    EXPECT_EQ(derby.mode->FindScore(3)->GetFinishValue(), 40'000);
}

TEST(DerbyMode, AFriendWhoHasGoneHomeIsLastFromTheStart)
{
    for (const int type : {DERBY_LMS, DERBY_WRECKING, DERBY_FRAG})
    {
        Event derby(GR_DERBY, 2, 3, 1, type);
        derby.Tell(EVENT_PLAYER_OUT, 1);
        constexpr int32_t kCountdown = -2990;
        for (const int player : {2, 3, 4, 5})
            derby.mode->FindScore(player)->CheckFrame(kCountdown);
        derby.Update(kCountdown);
        EXPECT_THAT(derby.Places(), testing::ElementsAre(5, 1, 1, 1, 1)) << type;
    }
}

// Even with a database that has no values for the simulated hits.
TEST(DerbyMode, IsDecidedAtOnceWhenNoHumanIsLeft)
{
    for (uint32_t seed = 0; seed < 50; ++seed)
    {
        SharedRandom().Seed(seed);
        Event derby(GR_DERBY, 1, 7, 1, DERBY_LMS);
        derby.Tell(EVENT_PLAYER_WRECKED, 1, 20'000);
        derby.Update(20'000);
        EXPECT_TRUE(derby.mode->AreAllPlayersDone());
        EXPECT_EQ(derby.results.result, RESULT_FINISHED);
        EXPECT_EQ(derby.results.playerPosition[0], 8);
        EXPECT_EQ(std::ranges::count(derby.results.playerPosition, 1), 1);
    }
}

TEST(DerbyMode, AFragDerbyLastsItsMinutes)
{
    Event derby(GR_DERBY, 1, 1, 2, DERBY_FRAG);
    derby.Tell(EVENT_PLAYER_WRECKED, 1, 5000);
    EXPECT_FALSE(derby.mode->FindScore(1)->IsOut()) << "the car comes back";
    derby.Tell(EVENT_PLAYER_DAMAGE_LEVEL, 1, 90'000, EventFloat(0.1f));
    for (const int32_t clock : {119'990, 120'000})
    {
        for (int player = 1; player <= 2; ++player)
            derby.mode->FindScore(player)->CheckFrame(clock);
        derby.Update(clock);
        EXPECT_EQ(derby.mode->AreAllPlayersDone(), clock == 120'000);
    }
    EXPECT_THAT(derby.Places(), ElementsAre(2, 1)) << "in a tie, the less damaged car wins";
}

TEST(HunterPreyMode, ATouchChangesTheRolesOnceTheyCount)
{
    Event game(GR_HUNTER_PREY, 3, 0, 3);
    auto &hunter = game.ScoreOf<HunterPreyPlayerScore>(1), &prey = game.ScoreOf<HunterPreyPlayerScore>(2);
    EXPECT_TRUE(hunter.IsHunter());
    game.Tell(EVENT_PLAYER_CONTACT, 1, 2500, 2);
    EXPECT_EQ(prey.GetTimesCaught(), 0) << "too soon";

    // Both cars report the contact, but the roles change once.
    game.Tell(EVENT_PLAYER_CONTACT, 2, 10'000, 1);
    game.Tell(EVENT_PLAYER_CONTACT, 1, 10'000, 2);
    EXPECT_EQ(prey.GetTimesCaught(), 1);
    EXPECT_TRUE(prey.IsHunter() && !hunter.IsHunter());
    EXPECT_EQ(hunter.GetHunterTime(50'000), 8000);
    EXPECT_EQ(prey.GetHunterTime(20'000), 8000);
    game.Update(20'000);
    EXPECT_THAT(game.Places(), ElementsAre(2, 3, 1));

    game.Tell(EVENT_RACE_RESTART, 0);
    EXPECT_TRUE(hunter.IsHunter());
    EXPECT_EQ(prey.GetTimesCaught(), 0);
}

TEST(HunterPreyMode, AnOnlineHuntGoesOnWithoutItsHunterUntilOnlyOneIsLeft)
{
    Event game(GR_HUNTER_PREY, 1, 2, 3);
    game.status.mode = GM_ONLINE_MULTIPLAYER;
    game.Tell(EVENT_PLAYER_CONTACT, 1, 5000, 2);
    ASSERT_TRUE(game.ScoreOf<HunterPreyPlayerScore>(2).IsHunter());
    game.Tell(EVENT_PLAYER_LEFT, 2, 10'000);
    EXPECT_TRUE(game.ScoreOf<HunterPreyPlayerScore>(1).IsHunter());
    EXPECT_EQ(game.ScoreOf<HunterPreyPlayerScore>(1).GetHunterTime(15'000), 3000 + 3000);
    game.Update(15'000);
    EXPECT_TRUE(game.mode->IsRunning());
    game.Tell(EVENT_PLAYER_LEFT, 3, 20'000);
    game.Update(20'000);
    EXPECT_EQ(game.results.result, RESULT_FINISHED);
    EXPECT_EQ(game.results.playerPosition[0], 1);
}
