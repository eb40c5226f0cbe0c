#pragma once

#include "race/game_mode.h"
#include "race/stunt_opponents.h"
#include "race/stunt_state.h"

#include <climits>
#include <memory>

class StuntMode;
struct StuntThrow;

// Drivers are thrown at a target, taking turns, round by round. The StuntGame sets up the target and scores
// the throws; this class handles turns, rounds and time.
class StuntMode : public GameMode
{
public:
    StuntMode(const RaceEvent& event, PostRace& results);
    ~StuntMode() override;

    void OnLoaded(const RaceTrack& track) override;
    void Update(int32_t raceClock) override;
    void Reset() override;
    void Finish(bool forced) override;
    int GetRemainingTime() const override;
    const StuntState* GetStunt() const override { return &state_; }
    uint32_t GetSeed() const override;
    bool WaitsForKey() const override { return state_.showsResult; }
    void Continue() override;

    // A lesson always draws the same random numbers, so its recorded throw fits.
    void BeginLesson();

    // Called by the scores.
    void StepThrow(int32_t clock);
    void OnThrowerEvent(const GameEvent& event);
    const StuntSheet& SheetOf(int player) const { return *state_.Find(player); }
    bool IsBetter(float total, float than) const;

private:
    static constexpr int32_t kNever = INT_MAX;

    // What a single throw changes.
    struct Throw
    {
        bool isSetUp = false;
        bool hasPlace = false; // the driver has been flying for a step
        int message = 0;       // the last one shown before the throw
        Vector3 place;
        Vector3 restPlace; // where the driver last moved
        int32_t restSince = 0;
        int32_t goalAt = kNever;   // when the camera turns to the goal
        int32_t resultAt = kNever; // when the result may be skipped
        int32_t endsAt = kNever;
    };

    std::unique_ptr<PlayerScore> CreateScore(int index, Player* player) override;
    void OnEvent(const GameEvent& event) override;
    void OnNextRound() override;

    void BeginRun(uint32_t seed);
    StuntThrow Now(int32_t clock);
    StuntRound& Round() { return state_.Thrower().rounds[state_.round - 1]; }
    Player* Thrower() const;
    int CountThrowers() const;
    int NextInTurn() const;
    void GoOnWithout(int player);
    void SetUp();
    void Fly(StuntThrow& now);
    void KeepPower(const Player& player);
    void CheckTimeLimit();
    void FailRound(int phrase, int32_t clock);
    void ScoreRound(StuntThrow& now);
    void CheerFor(const StuntRound& round) const;
    void EndThrow();
    void CompleteRound();
    void EndEvent();
    void SimulateOthers();
    void BeginNextThrow();
    void DescribeTurn();
    void RankThrowers();
    void OfferHighScores();

    struct Settings
    {
        int32_t roundEndDelay = 4000; // ms from the result to the table
        int32_t roundEndSkipTime = 1500;
        int32_t roundMaxTime = 30000; // to launch the driver
        int32_t roundDisplayTime = 15000;
    };
    static const MappedProperty kSettings[];

    const StuntTraits& traits_;
    const std::unique_ptr<StuntGame> game_;
    StuntOpponents opponents_;
    Settings settings_;
    int goalDelay_ = 0; // ms
    int runs_ = 0;      // of this event
    StuntState state_;
    Throw throw_;
};

// The results themselves are in the player's StuntSheet.
class StuntPlayerScore : public PlayerScore
{
public:
    StuntPlayerScore(StuntMode& mode, int index, Player* player)
        : PlayerScore(mode, index, player), stunt_(mode)
    {
    }

    void Reset() override;
    void OnEvent(const GameEvent& event) override;
    void CheckFrame(int32_t clock) override;
    bool IsFinished() const override { return isFinished; }
    bool IsOut() const override { return false; }
    int GetFinishValue() const override { return 0; }
    bool IsBetterThan(const PlayerScore& other) const override;

    bool isFinished = false; // all rounds

private:
    StuntMode& stunt_;
};
