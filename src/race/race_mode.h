#pragma once

#include "core/mapped_property.h"
#include "race/game_mode.h"

#include <vector>

class RaceMode;

struct RaceModeSettings
{
    int onlineTimeToFinish = 60; // s for the others after the first finishes; split screen may allow more
};

class RacePlayerScore : public PlayerScore
{
public:
    RacePlayerScore(RaceMode& mode, int index, Player* player);

    void Reset() override;
    void OnEvent(const GameEvent& event) override;
    void CheckFrame(int32_t clock) override;
    bool IsFinished() const override { return run_.finished; }
    bool IsOut() const override { return run_.out; }
    int GetFinishValue() const override { return run_.finishTime; }
    bool IsBetterThan(const PlayerScore& other) const override;

    int GetLap() const { return run_.lap; } // completed laps
    int GetBestLap() const override { return run_.bestLap; }
    // Race clock at the end of a lap, from 1; 0 until then.
    int GetLapEnd(int lap) const;
    int GetLapTime(int lap) const; // kNoTime until it ends

    // For drivers who are still on the way when the race is decided.
    void EstimateFinish(int32_t clock);

private:
    struct Run
    {
        bool finished = false;
        bool out = false;
        float progress = 0.0f;
        int lap = 0;
        int bestLap = kNoTime;
        int finishTime = kNoTime; // or when the player dropped out
    };

    void CompleteLap(int lap, int32_t time);
    static int LimitSurprise(int lapTime, int fastest);

    RaceMode& race_;
    Run run_;
    std::vector<int> lapEnds_;
};

// A number of laps; first over the line wins.
class RaceMode : public GameMode
{
public:
    RaceMode(const RaceEvent& event, PostRace& results);

    void Update(int32_t raceClock) override;
    void Reset() override;
    void Finish(bool forced) override;
    int GetRemainingTime() const override;

    struct FastestLap
    {
        int time = PlayerScore::kNoTime;
        int player = 0;
    };
    FastestLap GetFastestLap() const;
    int GetTimeLimit() const { return timeLimit_; } // race clock; below 0 for none
    void OfferLap(Player& player, int lapTime) const;

protected:
    std::unique_ptr<PlayerScore> CreateScore(int index, Player* player) override;
    void OnEvent(const GameEvent& event) override;

private:
    void LimitTheOthers(const GameEvent& finish);
    bool IsDecided() const;

    bool rankingDirty_ = true;
    int timeLimit_ = -1;
    RaceModeSettings settings_;
    MappedTable table_;
};
