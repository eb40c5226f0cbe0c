#pragma once

#include "core/maths.h"

#include <string>

class StuntPlace;
struct StuntRound;
struct StuntState;

// Rings on the ground: the centre is worth most, the edge one point.
class RoundTarget
{
public:
    RoundTarget() = default;
    // Two marks: the centre, and the edge behind it as the thrower sees it.
    RoundTarget(const StuntPlace& place, const std::string& middle, const std::string& edge);

    // Scores a driver lying there, or flying over it.
    void Score(const Vector3& place, StuntRound& round) const;
    // Shows how far off a throw without points was.
    void TellMiss(StuntState& state, const StuntRound& round) const;

private:
    Vector3 middle_;
    float radius_ = 1.0f;
    Vector3 back_{0, 0, 1}; // from the centre to the far edge
    int maxPoints_ = 100;
};
