#pragma once

#include "app/car_state.h"
#include "app/race_records.h"

#include <array>
#include <climits>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

class GameMode;
class RaceSession;
struct StuntState;

// What the displays know of one participant.
struct HudRacer
{
    int index = 0; // the player's number, from 1
    std::u16string_view name;
    uint32_t colour = 0xFFFFFFFF;
    int face = -1; // of a computer driver, from 0; -1 for a human
    bool isLocal = false;
    int controller = 0; // of the input manager

    CarState car;
    float carHeight = 1.4f; // m from the pose to the roof
    std::u16string carName;
    float nitro = 0.0f;    // 0 to 1, as it is shown
    float darkness = 0.0f; // of his view, while the car is put back

    bool wrecked = false;
    bool isOut = false; // by the rules
    bool isFinished = false;
    int position = 0; // shared by those who are alike
    int order = 0;    // from 1, without shared places

    // In a race
    int lap = 0;              // completed
    int32_t lapStart = 0;     // race clock
    float lapProgress = 0.0f; // m
    bool wrongWay = false;
    bool offCourse = false;
    bool resetOffered = false;   // the reset key helps
    float strongestGiven = 0.0f; // hit of this picture, m/s
    int hitRacer = 0;            // and whom
    float strongestTaken = 0.0f;

    int32_t lastContact = 0; // of a derby, race clock
    // Of a hunter or his prey
    bool hunts = false;
    bool isActive = false; // a new role counts only after a moment
    int hunterMs = 0;
    int timesCaught = 0;
    int topSpeed = 0;      // of a speed test, in the player's unit
    bool launches = false; // his driver, in a stunt
    bool flies = false;    // and can be steered
    float launchPower = 0.0f;
    int nudgesLeft = 0;
    bool hasMap = false;
};

// What all displays draw in one picture.
struct HudRace
{
    int rules = GR_RACE;
    bool splitScreen = false;
    bool online = false;
    bool tutorial = false;
    bool isReplay = false;

    int32_t clock = 0;        // ms
    int32_t remaining = -1;   // ms; below 0 without a limit
    int32_t inactivityMs = 0; // after which a derby is over for who hits nobody; 0 where it is not
    int laps = 0;
    float lapLength = 0.0f;   // m
    float hardestHit = 20.0f; // m/s; stronger ones look the same
    std::vector<HudRacer> racers;
    const StuntState* stunt = nullptr; // none in other events
    Vector2 launchAngles;              // its flattest and its steepest launch, in radians

    const HudRacer* Find(int index) const;
    int CountCarsLeft(bool finishedCount = true) const;
};
