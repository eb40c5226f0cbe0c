#pragma once

#include "core/maths.h"

#include <array>
#include <optional>
#include <span>

struct AISection;

// A car as other drivers see it on the track.
struct RoadUser
{
    const AISection* section = nullptr; // null off the track
    float lapProgress = 0.0f;           // m past the finish line
    float alongSpeed = 0.0f;            // m/s along the track, and to the right
    float acrossSpeed = 0.0f;
    float across = 0.5f; // 0 (left border) to 1 (right border): the car's centre and sides
    float acrossLow = 0.5f, acrossHigh = 0.5f;
    Vector3 heading{0, 0, 1};
    Vector3 direction{0, 0, 1};      // of travel
    float front = 2.0f, rear = 2.0f; // m from the centre of mass to either end
    bool isHuman = false;

    float Length() const { return front + rear; }
};

// A computer driver's view of the traffic: how clear each lane is, who is alongside, and the pressure from
// cars ahead and behind.
class AILaneMap
{
public:
    void Reset();

    // Both once per step.
    void Update(const RoadUser& self, std::span<const RoadUser> others, float trackLength);
    void AnalyseTraffic(const RoadUser& self, std::span<const RoadUser> others, float trackLength);

    // The best clear position across the track, near the desired one if possible.
    float ChooseLateral(const RoadUser& self, float min, float max, float current, float desired);

    bool isBlocking = false; // wants to stay in front of the cars behind

    // Blocked when a car on that side is so close that the driver steers parallel to it.
    struct Side
    {
        bool isBlocked = false;
        float strength = 0.0f; // 0 to 1
        Vector3 direction;     // to steer in
    };
    Side left, right;
    float sidePush = 0.0f;         // 0 to 1, how tight it is beside another car
    float pressureAhead = 0.0f;    // 0 to 1, builds up behind a slower car
    float pressureBehind = 0.0f;   // 0 to 1, builds up in front of a faster car
    int neighbourSide = 0;         // of the car right alongside: -1 left, 1 right, 0 none
    float neighbourLateral = 0.0f; // that car's position across the track
    float lookAhead = 100.0f;      // m until a slower car is reached
    float spread = 0.0f;           // 0 to 1, higher the sooner that is

    // The nearest car in the way that is stationary or being pushed.
    struct Obstacle
    {
        float distance = 0.0f, gap = 0.0f; // m between the centres and between the bumpers
        float low = 0.0f, high = 0.0f;     // its sides, across the track
    };
    std::optional<Obstacle> obstacle;

private:
    static constexpr int kSlots = 32; // lanes across the track

    struct Slot
    {
        float freeDistance = 30.0f; // m to the car ahead
        float timeToContact = 2.0f; // s
        float approach = 0.0f;      // -1 catching up with that car, 1 dropping behind
        float proximity = 0.0f;     // 0 to 1
        float followerClosing = 0.0f;
        float followerProximity = 0.0f;
        float value = 0.0f; // how good the lane is overall
    };
    struct Encounter;

    std::span<Slot> SlotsOf(const RoadUser& user);
    void NoteAhead(const RoadUser& user, float distance, float speed, bool isOnCourse);
    void NoteFollower(const RoadUser& user, float distance, float speed);

    void LimitBy(const Encounter& meeting);
    void NoteNeighbour(const Encounter& meeting);
    void Avoid(const Encounter& meeting);
    void NoteObstacle(const Encounter& meeting);

    void FavourLane(const RoadUser& self, float lateral);
    bool IsClear() const;
    float SumSlots(int middle) const;
    int BestSlot(int low, int high, int current, int desired, int nextCornerSign) const;

    std::array<Slot, kSlots> slots_;
    float lowerLimit_ = 0.0f, upperLimit_ = 1.0f; // what neighbours leave of the track
};
