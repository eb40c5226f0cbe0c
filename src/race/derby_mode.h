#pragma once

#include "core/mapped_property.h"
#include "race/game_mode.h"

#include <vector>

class DerbyMode;

struct DerbySettings
{
    int causedDamagePercentPerPoint = 10;
    int wreckPoints = 10;
    int bonusFirst = 30, bonusSecond = 20, bonusThird = 10;
    int inactivityTimer = 40; // s without a hit before a car is out
    // When no human is left in, the rest of the derby is decided by random hits. From the database.
    float fastSolveC = 0.0f;                                    // how far chance evens out the field
    float fastSolveMinDamage = 0.0f, fastSolveMaxDamage = 0.0f; // per hit
};

class DerbyPlayerScore : public PlayerScore
{
public:
    DerbyPlayerScore(DerbyMode& mode, int index, Player* player);

    void Reset() override;
    void OnEvent(const GameEvent& event) override;
    void CheckFrame(int32_t clock) override;
    bool IsFinished() const override { return run_.finished; }
    bool IsOut() const override { return run_.out; }
    int GetFinishValue() const override { return run_.time; }
    bool IsBetterThan(const PlayerScore& other) const override;

    int GetDamagePoints() const;
    int GetWreckPoints() const;
    int GetTotal() const { return GetDamagePoints() + GetWreckPoints() + rankPoints; }
    int32_t GetLastContact() const { return run_.lastContact; }
    bool IsIn() const { return !run_.finished && !run_.out; }

    int rankPoints = 0;

private:
    friend class DerbyMode;

    struct Run
    {
        bool finished = false;
        bool out = false;
        int time = 0;
        int32_t lastContact = 0;
    };

    void Leave(int32_t time);
    void Win(int32_t time);

    DerbyMode& derby_;
    Run run_;
};

// Cars wreck each other. The last one standing wins, or the most damage, or the most wrecks.
class DerbyMode : public GameMode
{
public:
    DerbyMode(const RaceEvent& event, PostRace& results);

    void Update(int32_t raceClock) override;
    void Reset() override;
    void Finish(bool forced) override;
    int GetRemainingTime() const override;
    int GetTimeLimit() const { return timeLimit_; } // race clock; below 0 for none

    DerbySettings settings;

protected:
    std::unique_ptr<PlayerScore> CreateScore(int index, Player* player) override;
    void OnEvent(const GameEvent& event) override;

private:
    friend class DerbyPlayerScore;

    // One participant's odds when the rest is decided by chance.
    struct Chances
    {
        float attack, defence;
    };

    DerbyPlayerScore& Score(size_t i) const { return static_cast<DerbyPlayerScore&>(*scores_[i]); }
    bool IsLastOneIn(const DerbyPlayerScore& score) const;
    void FastSolve();
    std::vector<Chances> WeighChances(float chance) const;
    DerbyPlayerScore& DrawOne(std::span<const Chances> chances, float Chances::*kind,
                              const DerbyPlayerScore* except) const;
    void AssignRankPoints();
    void EnterHighScores();

    bool rankingDirty_ = true;
    int timeLimit_ = -1;
    std::vector<DerbyPlayerScore*> rankOrder_;
    MappedTable table_;
};
