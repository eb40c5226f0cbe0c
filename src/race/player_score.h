#pragma once

#include <climits>
#include <cstdint>

class GameMode;
class Player;
struct GameEvent;

// What one participant has reached. Each mode derives its own, with what it ranks by.
class PlayerScore
{
public:
    static constexpr int kNoTime = INT_MAX;

    // From 0. Who only has results, as in stunts, is no player of the race.
    PlayerScore(GameMode& mode, int index, Player* player);
    virtual ~PlayerScore() = default;
    PlayerScore(const PlayerScore&) = delete;
    PlayerScore& operator=(const PlayerScore&) = delete;

    virtual void Reset();
    virtual void OnEvent(const GameEvent& event); // of this player
    // In each step, by the car's own clock: time limits, top speed.
    virtual void CheckFrame(int32_t /*clock*/) {}

    virtual bool IsFinished() const = 0; // over the line
    virtual bool IsOut() const = 0;
    virtual int GetFinishValue() const = 0; // ms, kNoTime without one
    virtual int GetBestLap() const { return kNoTime; }
    virtual bool IsBetterThan(const PlayerScore& other) const = 0;

    bool HasLeft() const; // an online race
    bool IsDone() const { return IsFinished() || IsOut() || HasLeft(); }
    bool IsLocal() const; // a human on this machine
    int GetPositionPoints() const;

    const int index;
    Player* const player;
    int position = 0;        // shared by those who are alike
    int visualPosition = 0;  // without shared places
    bool isHonoured = false; // he knows that he is among the first three

    int superFlips = 0;
    int whammos = 0;
    int powerHits = 0;
    int blastOuts = 0;
    int wrecks = 0;
    int ragdolls = 0;
    int bigAirs = 0;
    float damageCaused = 0.0f;
    float damageLevel = 0.0f; // of his own car; 1 is wrecked

protected:
    // Tells everybody that he is out, at once: the next line may ask for it.
    void SendOut(int32_t time) const;

    GameMode& mode_;
    bool left_ = false;
};
