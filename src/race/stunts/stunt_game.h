#pragma once

#include "app/event_ids.h"
#include "app/event_manager.h"
#include "physics/contact_records.h"
#include "race/stunt_state.h"

class Player;
class StuntOpponents;
class StuntPlace;
struct GameEvent;
namespace KVISUAL
{
class DynamicObject;
}

// The current throw, as its game sees it.
struct StuntThrow
{
    StuntState& state;
    StuntSheet& sheet; // all the thrower's rounds
    StuntRound& round; // the current one
    Player& player;
    int32_t clock = 0; // race clock, ms; below 0 before the start

    // The path of the driver's hips during this step; only in flight.
    Vector3 from, to;

    // Set by the game:
    bool hasLanded = false; // the round is over
    bool showsGoal = false; // decided: the goal camera takes over shortly

    // Moves a prop, which stays at rest there.
    void Put(KVISUAL::DynamicObject& prop, const Matrix4& pose) const;
};

// One of the fourteen games: its targets, how they move, and how throws score. StuntMode handles turns,
// rounds and time. Only Load may allocate and read files.
class StuntGame
{
public:
    virtual ~StuntGame() = default;

    // Once, when the stage has loaded.
    virtual void Load(const StuntPlace&) {}
    // A new run of the event, before anybody has thrown. Games keep what a run changes in one struct.
    virtual void Restart(StuntState&) {}
    // Before each throw, including another one in the same round. All props are back in place.
    virtual void Setup(StuntThrow&) {}
    // Every 10 ms step, whether or not the driver is flying: moves the targets.
    virtual void Move(StuntThrow&) {}
    // Every step in which the driver is flying and the round is open: updates the score.
    virtual void Step(StuntThrow&) {}
    // Before Step, for every object or piece of ground that a limb touches. In world space.
    virtual void OnContact(StuntThrow&, const CollisionContact&) {}
    // Other events of the thrower, such as skipping over water.
    virtual void OnEvent(StuntThrow&, const GameEvent&) {}
    // The driver lies still, and no rule has ended the throw.
    virtual void OnRest(StuntThrow&) {}
    // How long the driver must lie still first, ms.
    virtual int RestTime(const StuntThrow&) const { return 2000; }
    // The round's score is final.
    virtual void OnScored(StuntThrow&) {}

    // The total of all rounds, in the game's unit. By default as StuntTraits::total says.
    virtual float Score(const StuntState& state, const StuntSheet& sheet) const;
    // Whether the same thrower has another throw in this round.
    virtual bool HasAnotherThrow(const StuntState&) const { return false; }
    // A round of a player who has no car.
    virtual void Simulate(const StuntState& state, StuntSheet& sheet, StuntOpponents& opponents) const;

protected:
    // "+10 points" above a second line
    static void TellPoints(StuntState& state, int points, int phrase);
    // Seeds what is drawn before a throw. Over the rounds, everybody gets the same `kinds` variants, each
    // player in a different order.
    static void SeedFairly(const StuntState& state, int kinds);
};

template <typename Game> std::unique_ptr<StuntGame> MakeStunt()
{
    return std::make_unique<Game>();
}
