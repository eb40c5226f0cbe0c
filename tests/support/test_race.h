#pragma once

#include "app/event_manager.h"
#include "app/race_records.h"
#include "app/race_status.h"
#include "camera/camera_manager.h"
#include "career/high_scores.h"
#include "core/use_counted.h"
#include "race/race_event.h"
#include "race/race_flow.h"
#include "race/race_session.h"
#include "render/texture_manager.h"
#include "support/counting_device.h"
#include "support/database.h"
#include "support/mounted_archive.h"
#include "vehicle/player.h"
#include "world/track_ai.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

class GameMode;

// Everything that moves, as one number: identical races have the same hash.
uint64_t HashOf(const RaceSession& session);

// A whole event on a stage of the data set, with every physics step but no rendering: as fast as the CPU
// allows.
//
//     TestRace race({.level = 1, .laps = 3});
//     for (int i = 1; i <= 8; ++i)
//         race.Add(std::make_unique<AIPlayer>(i, i, 0));
//     race.Start();
//     while (!race.IsOver())
//         race.Frame();
class TestRace
{
public:
    struct Event
    {
        int level = 1; // in the script table Levels
        int rules = 0; // 0 uses the level's
        int derbyType = 0;
        int laps = 3;
        uint32_t seed = 0; // for the race's random numbers
        int handicap = 0;  // level of handicap.ked; 0 uses the track's
    };

    explicit TestRace(const Event& event);
    ~TestRace();
    TestRace(const TestRace&) = delete;
    TestRace& operator=(const TestRace&) = delete;

    // Takes the next grid position. A local player gets a view and cameras.
    Player& Add(std::unique_ptr<Player> player);
    // Loads on the first call. The countdown takes a moment.
    void Start(int32_t countdownMs = 100);
    // One frame of `ms`; a multiple of 10 gives whole steps.
    void Frame(int ms = 10);
    void Run(float seconds);
    bool IsOver() const { return isOver_; }
    float Seconds() const { return static_cast<float>(status.clock) * 0.001f; }

    uint64_t Hash() const { return HashOf(*session); }

    std::function<void(const GameEvent&)> onEvent; // receives every event

private:
    static void OnRaceFlow(const GameEvent* event, void* run);
    static void OnEvent(const GameEvent* event, void* run);

    std::optional<CountingDevice> device_;
    MountedArchive archive_;
    TestDatabase database_{TestDatabase::FromArchive()};
    Uses<AcquireTextureManager, ReleaseTextureManager> textures_;
    Uses<AcquireEventManager, ReleaseEventManager> events_;
    Uses<AcquireHighScoreManager, ReleaseHighScoreManager> highScores_;
    Uses<AcquireTrackAI, ReleaseTrackAI> road_;

public:
    RaceStatus status;
    RaceEvent event;
    PostRace results;

private:
    RaceStatusOwner owner_{status};
    RaceFlow raceFlow_{status};

public:
    std::unique_ptr<GameMode> mode;
    std::optional<RaceSession> session;

private:
    Uses<AcquireCameraManager, ReleaseCameraManager> cameras_;
    bool isOver_ = false;
};
