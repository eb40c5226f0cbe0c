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

// The throw that goes on, as its game sees it.
struct StuntThrow
{
    StuntState& state;
    StuntSheet& sheet; // all rounds of the thrower
    StuntRound& round; // this one
    Player& player;
    int32_t clock = 0; // of the race, ms; below 0 before the start

    // The driver's way in this step, by his hips. Only in flight.
    Vector3 from, to;

    // What the game may answer
    bool hasLanded = false; // the round is over
    bool showsGoal = false; // what counts is the goal: in a moment its camera shows it

    // Puts a thing somewhere else, where it rests.
    void Put(KVISUAL::DynamicObject& prop, const Matrix4& pose) const;
};

// One of the fourteen games: what stands there, what happens to it, and what it is worth. StuntMode keeps
// turns, rounds and time. Only Load may allocate and read files.
class StuntGame
{
public:
    virtual ~StuntGame() = default;

    // Once, when the stage is there.
    virtual void Load(const StuntPlace&) {}
    // A new run of the event: nobody has thrown. What it changes stands in one struct.
    virtual void Restart(StuntState&) {}
    // Before each throw, also before another one in the same round. All props are back at their places.
    virtual void Setup(StuntThrow&) {}
    // In each step of 10 ms, whether the driver flies or not: what moves by itself.
    virtual void Move(StuntThrow&) {}
    // In each step in which he flies and the round is open: writes its score.
    virtual void Step(StuntThrow&) {}
    // Before that, for each thing and each piece of ground that one of his bodies touches. World's frame.
    virtual void OnContact(StuntThrow&, const CollisionContact&) {}
    // What else happens to the thrower: skips over water.
    virtual void OnEvent(StuntThrow&, const GameEvent&) {}
    // He lies still, and no rule has ended the throw before.
    virtual void OnRest(StuntThrow&) {}
    // How long he must have done so, ms.
    virtual int RestTime(const StuntThrow&) const { return 2000; }
    // The round is scored now.
    virtual void OnScored(StuntThrow&) {}

    // All rounds together, in the game's unit. As the row says, unless the game counts in its own way.
    virtual float Score(const StuntState& state, const StuntSheet& sheet) const;
    // Whether the same thrower has another throw in this round.
    virtual bool HasAnotherThrow(const StuntState&) const { return false; }
    // A round of a player without a car.
    virtual void Simulate(const StuntState& state, StuntSheet& sheet, StuntOpponents& opponents) const;

protected:
    // "+10 points" over another line; phrases by their numbers.
    static void TellPoints(StuntState& state, int points, int phrase);
    // For what is drawn before a throw: all throwers meet the same so many kinds of it over the rounds, each
    // in an order of his own.
    static void SeedFairly(const StuntState& state, int kinds);
};

template <typename Game> std::unique_ptr<StuntGame> MakeStunt()
{
    return std::make_unique<Game>();
}
