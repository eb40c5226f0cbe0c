#pragma once

#include "core/maths.h"

#include <string>

class StuntPlace;
struct StuntRound;
struct StuntState;

// Rings on the ground: the middle is worth most, the edge one point.
class RoundTarget
{
public:
    RoundTarget() = default;
    // By two marks. The edge's lies behind the middle, as the thrower sees it.
    RoundTarget(const StuntPlace& place, const std::string& middle, const std::string& edge);

    // Of who lies there, or flies above it.
    void Score(const Vector3& place, StuntRound& round) const;
    // Where he went instead, when that brought nothing.
    void TellMiss(StuntState& state, const StuntRound& round) const;

private:
    Vector3 middle_;
    float radius_ = 1.0f;
    Vector3 back_{0, 0, 1}; // from the middle to the far edge
    int maxPoints_ = 100;
};
