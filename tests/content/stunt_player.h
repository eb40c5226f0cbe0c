#pragma once

#include "stunt_run.h"

#include <array>

// How well somebody plays stunts.
struct StuntSkill
{
    const char* name;
    bool hasPractised = true; // otherwise releases the key anywhere, and does not know about steering
    float needle = 0.0f;      // error of the release, as a share of the meter's range
    float place = 0.0f;       // m, error of the place to press at
    float eye = 0.0f;         // m of misjudgement for each metre still to fly
    float steers = 0.0f;      // share of the time spent steering
    float timing = 0.0f;      // ms, error where timing counts
    bool isBold = false;      // aims for the highest score
};

// What makes a good throw in a stunt, for players who have found out.
struct StuntPlan
{
    enum Aim
    {
        NOTHING, // no steering
        GROUND,  // the landing point at the target's height, plus the slide
        PLANE,   // where the flight crosses the target's upright plane
        PEAK,    // the highest point of the flight
        WATER,   // no steering: press just before the touch
    };
    const char* stunt; // name of its table of launch values
    int level;
    float runUp = 103.0f; // m from the start, where the key is pressed
    float power = 0.5f;   // share of the meter
    int nudge = -1;       // ms in the air, for a second press; -1 never
    Aim aim = NOTHING;
    // Marks on the stage, one for each round or one for all, and an offset from there.
    std::vector<std::string> targets = {}, boldTargets = {};
    Vector3 beside = {};
    float braking = 0.0f; // m/s² while sliding on the ground; 0 where the driver sticks
};

// Throws with real keys, and sees what a human sees: driver and target, a fifth of a second late.
class StuntPlayer
{
public:
    StuntPlayer(StuntRun& run, const StuntPlan& plan, const StuntSkill& skill, MersenneTwister& random)
        : run_(run), plan_(plan), skill_(skill), random_(random)
    {
    }
    // One throw, from the start box to its score.
    float Throw();

private:
    struct Glimpse
    {
        Vector3 place, velocity;
    };
    static constexpr int kLate = 20; // passes of 10 ms

    StuntRun::Hands Hands();
    Glimpse Look();
    void Fly(int pass);
    void Steer(const Glimpse& seen, int pass);
    void PressForSkip();
    Vector3 Target() const;
    Vector2 MissBy(const Glimpse& seen, const Vector3& target) const;

    StuntRun& run_;
    const StuntPlan& plan_;
    const StuntSkill& skill_;
    MersenneTwister& random_;
    Vector2 eye_;
    float early_ = 0.0f;
    std::array<Glimpse, kLate> seen_{};
};
