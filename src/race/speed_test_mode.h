#pragma once

#include "race/game_mode.h"

class SpeedTestPlayerScore : public PlayerScore
{
public:
    using PlayerScore::PlayerScore;

    void Reset() override;
    void CheckFrame(int32_t clock) override;
    bool IsFinished() const override { return false; }
    bool IsOut() const override { return false; }
    int GetFinishValue() const override { return 0; }
    bool IsBetterThan(const PlayerScore&) const override { return true; }

    int topSpeed = 0; // km/h, or mph if the player prefers
};

// How fast does it go? Runs until the player leaves.
class SpeedTestMode : public GameMode
{
public:
    using GameMode::GameMode;

protected:
    std::unique_ptr<PlayerScore> CreateScore(int index, Player* player) override;
};
