#pragma once

#include "core/mapped_property.h"
#include "race/game_mode.h"

class HunterPreyMode;

struct HunterPreySettings
{
    int hunterChangeTime = 0; // ms before a new hunter can catch
    int preyChangeTime = 0;   // ms before a new prey can be caught
};

class HunterPreyPlayerScore : public PlayerScore
{
public:
    HunterPreyPlayerScore(HunterPreyMode& mode, int index, Player* player);

    void Reset() override;
    void OnEvent(const GameEvent& event) override;
    void CheckFrame(int32_t clock) override;
    bool IsFinished() const override { return run_.finished; }
    bool IsOut() const override { return run_.out; }
    int GetFinishValue() const override { return run_.finishTime; }
    bool IsBetterThan(const PlayerScore& other) const override;

    bool IsHunter() const { return run_.hunter; }
    // A new role takes effect after a short delay.
    bool IsActiveHunter(int32_t clock) const;
    bool IsActivePrey(int32_t clock) const;
    int GetHunterTime(int32_t clock) const; // ms
    int GetTimesCaught() const { return run_.timesCaught; }

private:
    friend class HunterPreyMode;

    struct Run
    {
        bool hunter = false;
        bool finished = false;
        bool out = false;
        int finishTime = 0;
        int hunterTime = 0; // from earlier spells as hunter
        int32_t roleSince = 0;
        int timesCaught = 0;
    };

    void Catch(HunterPreyPlayerScore& prey, int32_t time);
    void ChangeRole(int32_t time);

    HunterPreyMode& game_;
    Run run_;
};

// A hunter who touches somebody swaps roles with them; whoever is caught least wins.
class HunterPreyMode : public GameMode
{
public:
    HunterPreyMode(const RaceEvent& event, PostRace& results);

    void Update(int32_t raceClock) override;
    void Reset() override;
    int GetRemainingTime() const override { return timeLimit_ - clock_; }

    int GetTimeLimit() const { return timeLimit_; }

    HunterPreySettings settings;

protected:
    std::unique_ptr<PlayerScore> CreateScore(int index, Player* player) override;
    void OnEvent(const GameEvent& event) override;
    void OnStart() override;
    void OnNextRound() override;

private:
    void ChooseHunters();
    void KeepBothRoles(int32_t time);

    bool clockRuns_ = false;
    bool rankingDirty_ = true;
    int timeLimit_ = 0;
    MappedTable table_;
};
