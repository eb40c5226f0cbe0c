#pragma once

#include "core/mersenne_twister.h"
#include "race/stunt_state.h"
#include "support/game_world.h"
#include "support/key_driver.h"
#include "vehicle/car.h"
#include "world/race_track.h"

#include <functional>

// A stunt in the whole game, thrown with real keys:
//
//     CountingDevice device; // or a TestDevice, to see it
//     StuntRun run({.mode = GM_SINGLE_RACE, .level = 3});
//     run.Throw({.power = 0.6f});
//     run.GoOn();
struct StuntRun
{
    struct Hands
    {
        float power = 0.5f;                 // share of the meter, where the key is released
        float runUp = 103.0f;               // m from the start, where the key is pressed
        int held[2] = {-1, -1};             // DrivingControl, in the air
        std::function<void()> pressed = {}; // called while the needle moves
    };

    enum Lesson
    {
        WITHOUT_LESSON,
        WITH_LESSON,
    };

    explicit StuntRun(const PreRace& event, int friends = 0, Lesson lesson = WITHOUT_LESSON)
        : own_(std::in_place, GameWorld::WHOLE), world(*own_)
    {
        GetSettings().game.showTutorials = lesson == WITH_LESSON;
        for (int i = 0; i < friends; ++i)
            world.flow->records.playerInfo[i] = {.car = 3, .type = PLAYERTYPE_LOCAL};
        world.Next() = event;
        SharedRandom().Seed(1);
        EffectsRandom().Seed(1); // every run of a stunt draws its own random numbers
        world.EnterRace();
        Run(20);
    }
    // One that the menus of another game have just started.
    explicit StuntRun(GameWorld& begun) : world(begun) { Run(20); }
    ~StuntRun()
    {
        LetGo();
        world.BackToMenus();
    }

    RaceState& Race() { return *world.flow->race; }
    const StuntState& State() { return *Race().mode->GetStunt(); }
    Player& Thrower() { return *Race().session.GetPlayer(0); }
    float Score() { return State().Find(State().thrower)->rounds[State().round - 1].score; }
    void Run(int passes)
    {
        for (int pass = 0; pass < passes; ++pass)
            world.RunPass();
    }
    template <typename Condition> bool RunUntil(Condition condition, int passes = 6000)
    {
        for (int pass = 0; pass < passes && !condition(); ++pass)
            world.RunPass();
        return condition();
    }

    // From the start box until the driver is in the air.
    void Launch(const Hands& hands)
    {
        GameWorld::Post({.id = EVENT_PAUSE_PRESSED, .arg = CONTROL_PAUSE});
        const Vector3 start = Thrower().car->body.Position();
        HoldKey(CONTROL_ACCELERATE, true);
        RunUntil([&] { return Length(Thrower().car->body.Position() - start) > hands.runUp; });
        HoldKey(CONTROL_NITRO, true);
        RunUntil([&] { return Thrower().flight.launchPower >= hands.power; }, 1000);
        if (hands.pressed)
            hands.pressed();
        HoldKey(CONTROL_NITRO, false);
        HoldKey(CONTROL_ACCELERATE, false);
        RunUntil([&] { return Thrower().car->driver.isOut; }, 100);
        for (const int control : hands.held)
            if (control >= 0)
                HoldKey(control, true);
    }
    // Until the round is scored; returns its score.
    float Throw(const Hands& hands)
    {
        Launch(hands);
        RunUntil([&] { return State().hasThrown; });
        LetGo();
        return Score();
    }
    // Past the results to the start box of the next throw, or to the end.
    void GoOn()
    {
        RunUntil([&] { return Race().menu.IsMenuOpen(); });
        if (GetRaceStatus().phase == PHASE_OVER)
            return;
        Run(100); // the menu opens
        Confirm();
        Run(20);
    }
    void Confirm()
    {
        constexpr int kEnter = 0x0D;
        TapKey(kEnter);
        Run(2);
    }
    static void LetGo()
    {
        for (int control = 0; control < CONTROL_COUNT; ++control)
            HoldKey(control, false);
    }

private:
    std::optional<GameWorld> own_;

public:
    GameWorld& world;
};
