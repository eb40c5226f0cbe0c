#pragma once

#include "app/race_records.h"
#include "app/race_traits.h"
#include "career/upgrade_modifiers.h"
#include "vehicle/contact_history.h"
#include "vehicle/driver_flight.h"
#include "vehicle/player_controls.h"
#include "vehicle/track_progress.h"
#include "vehicle/way_back.h"

#include <climits>
#include <cstdint>
#include <memory>
#include <string>

class Car;
class Controller;
class LoadingProgress;
class PhysicsWorld;
class RaceTrack;
struct GameEvent;
enum EventId : int32_t;

// One participant of an event: who drives, with which car, and how he fares. This is a human
// with a controller; the computer's drivers derive from it.
class Player
{
public:
    enum Out
    {
        IN_RACE,
        WRECKED,
        IDLE, // too long without a hit, in a derby
    };

    // Players count from 1.
    explicit Player(int index);
    virtual ~Player();
    Player(const Player&) = delete;
    Player& operator=(const Player&) = delete;

    virtual PlayerType GetType() const { return PLAYERTYPE_LOCAL; }
    int Record() const { return index - 1; } // for records and scores

    void ApplyRules(int rules);              // GameRules: what they allow him
    void LoadCar(LoadingProgress* progress); // may be null
    void Restart();                          // in each run of the event

    // What the session calls, whoever drives: once a frame, in each step, and once after the steps.
    void BeginFrame(int32_t raceClock, int frameMs);
    virtual void FollowRoad(); // finds out where he is
    void EndFrame();
    // And what he does himself, so not while a recording drives.
    virtual void UpdateFrame(); // his keys
    virtual void StepUpdate(PhysicsWorld& world);
    virtual void UpdateSenses() {}
    virtual void Think() {}
    virtual void StepControls() {}
    void PostFrameUpdate(); // what the frame brought him

    // The driver's wheel and pedals, for the car.
    virtual void UpdateControls(float stepSeconds);
    // Puts the car back; false when that is refused.
    virtual bool Respawn(bool forced);
    // The view changed between the race and its recording.
    virtual void ResetBehaviour() {}
    virtual void OnEvent(const GameEvent& event); // of this player

    // How he announces something: posted, or sent when the next line needs the answer. A recording
    // tells its events itself, so while one plays both are silent.
    void Tell(EventId event, int32_t data = 0) const;
    void TellNow(EventId event, int32_t data = 0) const;

    // How much the view stretches at speed, 0 to 1. Once a picture.
    void UpdateSpeedEffect(int frameMs);

    void AddNitro(float seconds);
    bool IsOut() const { return out != IN_RACE; }
    const Controller* GetController() const; // null when it is not there

    const int index;
    std::u16string name;
    int carIndex = 0; // in the car database
    int carSkin = 1;
    int charType = 0;      // 0 man, 1 woman
    int charSkin = 0;      // overalls, from 1; 0 are those of his index
    int controller = 0;    // of the input manager
    int startPosition = 1; // from 1
    int viewSlot = -1;     // part of the screen, -1 without one
    uint32_t colour = 0xFFFFFFFF;
    UpgradeModifiers upgrades{};

    // What the rules allow
    ProgressKind progressKind = PROGRESS_RACE;
    RespawnMode respawnMode = RESPAWN_ON_ROAD;
    EjectionMode ejectionMode = EJECTION_CRASHES;
    bool bonusesAllowed = true;
    bool nitroAllowed = true;
    bool regenerationAllowed = true;
    float nitroMultiplier = 1.0f; // of all that he earns
    float damageMultiplier = 1.0f;
    int laps = 0; // of the race

    std::unique_ptr<Car> car;
    RaceTrack* track = nullptr; // where he drives

    PlayerControls controls;
    TrackProgress progress;
    ContactHistory contacts;
    DriverFlight flight;
    WayBack wayBack;

    bool isOverLine = false; // no blow counts any more
    bool isOnPodium = false; // the first three, once nobody can take their place
    Out out = IN_RACE;       // ends when he returns repaired
    int outMs = 0;
    bool isDriverOut = false; // thrown out of the car, until he is put back
    int driverOutMs = 0;
    bool isThrowOver = false;     // of a stunt: what counts is the goal
    int32_t raceClock = -999'999; // of this frame, ms
    int frameMs = 10;
    int place = 1;           // 1 leads
    float shownNitro = 0.0f; // 0 to 1
    float speedEffect = 0.0f;

    // Of all runs of this event. What is good enough enters the high scores when it is left.
    int bestLap = INT_MAX; // ms
    int bestDerbyTotal = 0;
    float bestStunt = 0.0f;
    int bestStuntTieBreak = 0;
    float bestSpeed = 0.0f;    // m/s, where it is all that counts
    float metresDriven = 0.0f; // by a human

protected:
    bool ReturnsRepaired() const;
    void Return();

private:
    void CheckResetMap();
    void CheckLanding();
    void PostDamageLevel();
    void Stop();
    void Wreck();
    void BeginWayBack(int32_t data, bool repair);
    void PlaceOnRoad();

    float damageLevel_ = 0.0f; // as it was posted last
};
