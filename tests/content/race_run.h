#pragma once

#include "ai/ai_player.h"
#include "app/race_records.h"
#include "app/race_status.h"
#include "game/levels.h"
#include "race/game_mode.h"
#include "race/race_session.h"
#include "support/counting_device.h"

#include <memory>
#include <string>
#include <vector>

// The data set as races need it, without a window or sound.
class RaceWorld
{
public:
    explicit RaceWorld(const std::string& archive = "../demo.kfs");
    ~RaceWorld();

    LevelLists levels;

private:
    CountingDevice device_;
};

// An event of eight on one level, from the grid on, one step a picture. The first of them is
// driven by the computer too, but counts as the player.
class RaceRun
{
public:
    struct Plan
    {
        int level = 1;
        uint32_t seed = 1;
        int skill = 1;              // of the others: the class of their cars, from 0
        float playersTrust = 1.25f; // in the grip, of what Rusty has: how well the player drives
    };
    explicit RaceRun(const Plan& plan);
    ~RaceRun();

    void Step();
    int32_t Clock() const { return status_.clock; }
    RaceSession& Session() { return *session_; }

    LevelSettings level;
    std::vector<AIPlayer*> drivers;
    std::vector<GameEvent> events; // of the players, since the start

private:
    static int OnEvent(const GameEvent* event, void* run);

    RaceRecords records_;
    RaceStatus status_;
    RaceStatusOwner owner_{status_};
    std::unique_ptr<GameMode> mode_;
    std::unique_ptr<RaceSession> session_;
};
