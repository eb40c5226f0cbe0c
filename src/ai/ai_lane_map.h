#pragma once

#include "core/maths.h"

#include <array>
#include <optional>
#include <span>

struct AISection;

// A car as others see it on the road.
struct RoadUser
{
    const AISection* section = nullptr; // none beside the road
    float lapProgress = 0.0f;           // m since the finish line
    float alongSpeed = 0.0f;            // m/s, along the road and to the right
    float acrossSpeed = 0.0f;
    float across = 0.5f; // 0 at the left border to 1 at the right: its middle and its sides
    float acrossLow = 0.5f, acrossHigh = 0.5f;
    Vector3 heading{0, 0, 1};
    Vector3 direction{0, 0, 1};      // of its movement
    float front = 2.0f, rear = 2.0f; // m from its centre of mass to its ends
    bool isHuman = false;

    float Length() const { return front + rear; }
};

// What a computer driver knows of the traffic: how free each lane of the road is, who is
// beside him, and how he is pressed from ahead and behind.
class AILaneMap
{
public:
    void Reset();

    // Each once a step.
    void Update(const RoadUser& self, std::span<const RoadUser> others, float trackLength);
    void AnalyseTraffic(const RoadUser& self, std::span<const RoadUser> others, float trackLength);

    // The best place across the road between two others; he would like to go to the desired one.
    float ChooseLateral(const RoadUser& self, float min, float max, float current, float desired);

    bool isBlocking = false; // he wants to be in the way of whoever comes from behind

    // On each side somebody is so close that he steers along with him.
    struct Side
    {
        bool isBlocked = false;
        float strength = 0.0f; // 0 to 1
        Vector3 direction;     // to steer along
    };
    Side left, right;
    float sidePush = 0.0f;         // 0 to 1: somebody beside him has no room
    float pressureAhead = 0.0f;    // 0 to 1, grows behind a slower car
    float pressureBehind = 0.0f;   // 0 to 1, grows before a faster one
    int neighbourSide = 0;         // of the car right beside him: -1 left, 1 right, 0 none
    float neighbourLateral = 0.0f; // where that one is across the road
    float lookAhead = 100.0f;      // m until he reaches a slower car
    float spread = 0.0f;           // 0 to 1, how soon that is

    // The next car that stands in the way of somebody slow, or that he pushes before him.
    struct Obstacle
    {
        float distance = 0.0f, gap = 0.0f; // m, between their middles and between their ends
        float low = 0.0f, high = 0.0f;     // across the road
    };
    std::optional<Obstacle> obstacle;

private:
    static constexpr int kSlots = 32; // lanes across the road

    struct Slot
    {
        float freeDistance = 30.0f; // m to the car ahead
        float timeToContact = 2.0f; // s
        float approach = 0.0f;      // -1 he catches up with it, 1 it drives away
        float proximity = 0.0f;     // 0 to 1
        float followerClosing = 0.0f;
        float followerProximity = 0.0f;
        float value = 0.0f; // how good the lane is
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
    float lowerLimit_ = 0.0f, upperLimit_ = 1.0f; // what neighbours leave of the road
};
