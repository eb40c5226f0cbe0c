#pragma once

#include "stunt_run.h"

#include <array>

// How well somebody plays stunts.
struct StuntSkill
{
    const char* name;
    bool hasPractised = true; // else he lets go anywhere, and does not know that he can steer
    float needle = 0.0f;      // how far off he lets go, of the meter's range
    float place = 0.0f;       // m he presses too early or too late
    float eye = 0.0f;         // m he is wrong about where he gets, for each on the way there
    float steers = 0.0f;      // part of the time in which he does
    float timing = 0.0f;      // ms he is off where it counts when he presses
    bool isBold = false;      // aims at what is worth most
};

// What a good throw of a game is like, to who has found it out.
struct StuntPlan
{
    enum Aim
    {
        NOTHING, // he does not steer
        GROUND,  // where he comes down at the height of the target, and slides to
        PLANE,   // where he flies through it upright
        PEAK,    // where he is highest
        WATER,   // no steering: he presses right before the touch
    };
    const char* stunt; // of its table of launch values
    int level;
    float runUp = 103.0f; // m from the start, where he presses
    float power = 0.5f;   // of the meter
    int nudge = -1;       // ms in the air, at which he presses again; -1 never
    Aim aim = NOTHING;
    // Marks of the place, one for each round or one for all, and from there
    std::vector<std::string> targets = {}, boldTargets = {};
    Vector3 beside = {};
    float braking = 0.0f; // m/s² of the ground he slides on; 0 where he sticks
};

// Throws with real keys, and sees what a person sees: himself and the target, a fifth of a second late.
class StuntPlayer
{
public:
    StuntPlayer(StuntRun& run, const StuntPlan& plan, const StuntSkill& skill, MersenneTwister& random)
        : run_(run), plan_(plan), skill_(skill), random_(random)
    {
    }
    // One throw from the start box to its points.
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
