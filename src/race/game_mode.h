#pragma once

#include "app/event_manager.h"
#include "race/player_score.h"

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

class RaceTrack;
class RigidBody;
struct PostRace;
struct RaceEvent;
struct StuntState;

// The rules of an event: who is done, who leads, and what the results are. It only listens to the race's
// events, so it needs neither a track nor cars.
class GameMode
{
public:
    // The mode for the event's rules.
    static std::unique_ptr<GameMode> Create(const RaceEvent& event, PostRace& results);

    GameMode(const RaceEvent& event, PostRace& results);
    virtual ~GameMode();
    GameMode(const GameMode&) = delete;
    GameMode& operator=(const GameMode&) = delete;

    // One for each participant. Those without a player come after the players.
    void CreateScores(int count, int laps, std::span<const std::unique_ptr<Player>> players);
    PlayerScore* FindScore(int player) const; // from 1; null when there is none
    // Best first, once ranked.
    std::span<const std::unique_ptr<PlayerScore>> Scores() const { return scores_; }
    bool IsPlayerFinished(int player) const; // No caller in the game.

    bool AreAllPlayersDone() const;
    bool AreAllLocalPlayersDone() const;
    bool AreAllRemotePlayersDone() const; // online only
    bool WaitsForTheAbsent() const;       // all other friends are done

    // The stage's marks and props are loaded.
    virtual void OnLoaded(const RaceTrack&) {}
    std::vector<RigidBody*> playthings; // the mode's own props; recordings replay their exact motion
    // Once a frame.
    virtual void Update(int32_t raceClock) { clock_ = raceClock; }
    virtual void Reset();
    // Writes the results and posts the end of the race. Unless forced, an event that the local players have
    // not finished counts as aborted.
    virtual void Finish(bool forced);
    virtual int GetRemainingTime() const { return -1; } // ms; below 0 without a time limit
    // Null unless the event is a stunt.
    virtual const StuntState* GetStunt() const { return nullptr; }
    // Seed of this run's shared random numbers.
    virtual uint32_t GetSeed() const;
    // Something is on show, and the pause button continues.
    virtual bool WaitsForKey() const { return false; }
    virtual void Continue() {} // without effect if nothing is on show

    bool IsRunning() const { return run_ == RUNNING; } // from the countdown to the results
    bool IsFrozen() const { return frozen_; }          // HUD hidden for a screenshot
    int32_t GetClock() const { return clock_; }

    // Awards: the player's number, or 0 if nobody earned it.
    int FindBestWrecker() const;
    int FindBlastMaster() const;
    int FindDareDevil() const;

    int laps = 0;

protected:
    virtual std::unique_ptr<PlayerScore> CreateScore(int index, Player* player) = 0;
    virtual void OnEvent(const GameEvent& event);
    virtual void OnStart();
    virtual void OnNextRound() {}
    void Rank();
    // Tells local players that they are on the podium (and not last) as soon as it is certain: for racers
    // when they cross the line, otherwise when the event ends.
    void HonourPodium(bool isOver);

    const RaceEvent& event_;
    PostRace& results_;
    std::vector<std::unique_ptr<PlayerScore>> scores_;
    int32_t clock_ = 0;
    enum Run
    {
        NOT_STARTED,
        RUNNING,
        STOPPED, // the event is over, or a stunt waits for the next throw
    };
    Run run_ = NOT_STARTED;

private:
    static void OnGameEvent(const GameEvent* event, void* mode);

    template <typename Value> int FindFirstBest(Value value) const;

    bool frozen_ = false;
    bool wasFrozen_ = false; // state before the screenshot
    EventListener listener_;
};

// A value split into its whole part and hundredths, rounded: 61.238 is 61 and 24.
struct Hundredths
{
    int whole;
    int hundredths;
};
Hundredths SplitHundredths(float value);
