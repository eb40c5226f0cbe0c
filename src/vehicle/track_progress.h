#pragma once

#include "core/maths.h"

#include <cstdint>

class Car;
class Player;
class RaceTrack;
struct AISection;
struct SplitPoint;

// How a car moves over the ground. Directions lie in the plane and have length 1.
struct GroundMotion
{
    Vector3 position;
    Vector3 heading{0, 0, 1};
    Vector3 side{1, 0, 0};
    Vector3 direction{0, 0, 1};         // of its movement; the heading while it hardly moves
    Vector3 steeringDirection{0, 0, 1}; // of the front wheels
    Vector3 velocity;                   // m/s
    Vector3 acceleration;               // m/s², smoothed
    float groundSpeed = 0.0f;           // m/s
};

// Where a racer is on the track, how far he has come, and his laps.
class TrackProgress
{
public:
    void Clear() { *this = {}; }

    void UpdateMotion(const Car& car);
    // Finds his section and his place in it, counts gates and laps, and posts his events.
    void UpdatePosition(Player& player, const RaceTrack& track);
    // Whether he drives the wrong way, and has left the course; the stage's map says where that matters.
    void UpdateCourse(const RaceTrack& track, bool isOffMap);

    // The gate that follows after so many were passed.
    static int GateIndex(int gatesPassed, bool reversed, int gates);

    GroundMotion motion;

    // The section of TrackAI that he is in, or none beside the road; the one before; the last known.
    // In a lap that goes the other way round they are those of the reversed road.
    AISection* section = nullptr;
    AISection* previousSection = nullptr;
    AISection* lastSection = nullptr;
    int sectionSteps = 0; // since he entered it

    // In the section; 0 while there is none.
    float along = 0.0f;         // 0 at its start to 1
    float across = 0.0f;        // 0 at the left border to 1 at the right one
    float acrossLeft = 0.0f;    // the same of the car's sides
    float acrossRight = 0.0f;   //
    float lineOffset = 0.0f;    // m to the right of the racing line
    float alongSpeed = 0.0f;    // m/s, along that line and across it
    float acrossSpeed = 0.0f;   //
    float routeDistance = 0.0f; // m from the track's first section

    float progress = 0.0f;    // m with all laps; below 0 on the grid
    float lapProgress = 0.0f; // m since the finish line
    int gates = 0;            // passed in this race
    int lap = 0;              // laps completed
    int32_t lapStart = 0;     // race clock
    bool reversed = false;    // the next lap goes the other way round

    bool wrongWay = false;
    bool offCourse = false; // he may ask to be put back

private:
    const SplitPoint& Gate(const RaceTrack& track, int passed) const;
    float SinceFinish(const RaceTrack& track, float distance) const;
    void UpdateGates(Player& player, const RaceTrack& track);
    void PassGate(Player& player, const RaceTrack& track, const SplitPoint& gate);
    float SearchWindow(const Player& player, const RaceTrack& track) const;
    void FollowSection(const Player& player, const RaceTrack& track);
    void MeasurePlace(const Car& car);
    void MeasureProgress(const RaceTrack& track);
    bool IsOnCourse(const AISection& place) const;

    bool isNearGate_ = false;
    float behindGate_ = 0.0f;             // m behind the next gate's line
    int32_t lastReport_ = 0;              // race clock of the last EVENT_PLAYER_PROGRESS
    int courseStart_ = 0, courseEnd_ = 0; // sections of the gates between which he belongs
};
