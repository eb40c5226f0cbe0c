#pragma once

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

// The rules of an event: who is done, who leads, and what comes out of it. It hears the events of
// the race, so it needs neither a track nor cars.
class GameMode
{
public:
    // For the rules of the event.
    static std::unique_ptr<GameMode> Create(const RaceEvent& event, PostRace& results);

    GameMode(const RaceEvent& event, PostRace& results);
    virtual ~GameMode();
    GameMode(const GameMode&) = delete;
    GameMode& operator=(const GameMode&) = delete;

    // One for each participant; those without a player follow the players.
    void CreateScores(int count, int laps, std::span<const std::unique_ptr<Player>> players);
    PlayerScore* FindScore(int player) const; // from 1; null when there is none
    // The best first, once they were ranked.
    std::span<const std::unique_ptr<PlayerScore>> Scores() const { return scores_; }
    bool IsPlayerFinished(int player) const;

    bool AreAllPlayersDone() const;
    bool AreAllLocalPlayersDone() const;
    bool AreAllRemotePlayersDone() const; // online only

    // Marks and props are there.
    virtual void OnLoaded(const RaceTrack&) {}
    std::vector<RigidBody*> playthings; // props of the game: a recording moves them as they were
    // Once a picture.
    virtual void Update(int32_t raceClock) { clock_ = raceClock; }
    virtual void Reset();
    // Writes the results and posts the end of the race. An event that the local players
    // have not ended counts as aborted, unless it is forced.
    virtual void Finish(bool forced);
    virtual int GetRemainingTime() const { return -1; } // ms; below 0 without a limit
    // Null in other events.
    virtual const StuntState* GetStunt() const { return nullptr; }
    // Of the race's own numbers, in this run of it.
    virtual uint32_t GetSeed() const;
    // It shows something, and the pause button means that it may go on.
    virtual bool WaitsForKey() const { return false; }
    virtual void Continue() {}

    bool IsRunning() const { return running_; } // from the countdown to the results
    bool IsFrozen() const { return frozen_; }   // for a screenshot: no displays
    int32_t GetClock() const { return clock_; }

    // The awards: a player's number, 0 when nobody earned it.
    int FindBestWrecker() const;
    int FindBlastMaster() const;
    int FindDareDevil() const;

    int laps = 0;

protected:
    virtual std::unique_ptr<PlayerScore> CreateScore(int index, Player* player) = 0;
    virtual void OnEvent(const GameEvent& event);
    virtual void OnStart() { running_ = true; }
    virtual void OnNextRound() {}
    void Rank();
    // Tells those at this machine who came in among the first three, and not last, as soon as it is sure: a
    // racer over the line keeps his place, all others wait for the end.
    void HonourPodium(bool isOver);

    const RaceEvent& event_;
    PostRace& results_;
    std::vector<std::unique_ptr<PlayerScore>> scores_;
    int32_t clock_ = 0;
    bool running_ = false;

private:
    static int OnGameEvent(const GameEvent* event, void* mode);

    template <typename Value> int FindFirstBest(Value value) const;

    bool frozen_ = false;
    bool wasFrozen_ = false; // before the screenshot
};

// The whole part of a value and its hundredths, rounded: 61.238 is 61 and 24.
struct Hundredths
{
    int whole;
    int hundredths;
};
Hundredths SplitHundredths(float value);
