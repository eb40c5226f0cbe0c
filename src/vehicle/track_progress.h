#pragma once

#include "core/maths.h"

#include <cstdint>

class Car;
class Player;
class RaceTrack;
struct AISection;
struct SplitPoint;

// A car's motion over the ground. Directions are horizontal unit vectors.
struct GroundMotion
{
    Vector3 position;
    Vector3 heading{0, 0, 1};
    Vector3 side{1, 0, 0};
    Vector3 direction{0, 0, 1};         // of travel; the heading when almost stationary
    Vector3 steeringDirection{0, 0, 1}; // of the front wheels
    Vector3 velocity;                   // m/s
    Vector3 acceleration;               // m/s², smoothed
    float groundSpeed = 0.0f;           // m/s
};

// A player's position on the track, distance covered, and laps.
class TrackProgress
{
public:
    void Clear() { *this = {}; }

    void UpdateMotion(const Car& car);
    // Finds the section and the position in it, counts gates and laps, and posts their events.
    void UpdatePosition(Player& player, const RaceTrack& track);
    // Detects driving the wrong way and leaving the course, where the stage's map says that it matters.
    void UpdateCourse(const RaceTrack& track, bool isOffMap);

    // The gate that comes after this many.
    static int GateIndex(int gatesPassed, bool reversed, int gates);

    GroundMotion motion;

    // The current TrackAI section, or null off the track; the previous one; and the last known one. On a
    // reversed lap, they belong to the reversed track.
    AISection* section = nullptr;
    AISection* previousSection = nullptr;
    AISection* lastSection = nullptr;
    int sectionSteps = 0; // since entering it

    // Position in the section; 0 without one.
    float along = 0.0f;         // 0 at its start, 1 at its end
    float across = 0.0f;        // 0 at the left border, 1 at the right one
    float acrossLeft = 0.0f;    // the same for the car's sides
    float acrossRight = 0.0f;   //
    float lineOffset = 0.0f;    // m to the right of the racing line
    float alongSpeed = 0.0f;    // m/s, along and across the racing line
    float acrossSpeed = 0.0f;   //
    float routeDistance = 0.0f; // m from the track's first section

    float progress = 0.0f;    // m, all laps together; negative on the grid
    float lapProgress = 0.0f; // m since the finish line
    int gates = 0;            // passed in this race
    int lap = 0;              // completed
    int32_t lapStart = 0;     // race clock
    bool reversed = false;    // the next lap runs the other way

    bool wrongWay = false;
    bool offCourse = false; // the player may ask for a reset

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
    float behindGate_ = 0.0f;             // m past the next gate's line
    int32_t lastReport_ = 0;              // race clock of the last EVENT_PLAYER_PROGRESS
    int courseStart_ = 0, courseEnd_ = 0; // sections of the gates that the player must stay between
};
