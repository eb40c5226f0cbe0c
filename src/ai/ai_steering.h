#pragma once

#include "core/maths.h"

#include <array>

class AIPlayer;
struct AIProfile;

// How a computer driver turns his wheel: towards a point, around others, and against a slide.
// A hard blow makes him over-steer for a moment.
class AISteering
{
public:
    explicit AISteering(AIPlayer& driver) : driver_(driver) {}
    void Reset();
    void Recover(); // from a blow, a step's worth; also while he reverses

    // -1 full left to 1 full right; may lie beyond.
    float SteerTowards(const Vector3& target);
    // Notes how the car slides: the next wheel angle answers it.
    void CorrectSlide();

    // On which side he makes way for somebody, since the last call of SteerTowards.
    bool MakesWay() const { return makesWay_; }
    void ClearWay() { makesWay_ = false; }

    // The angle to a point as the wheel angle that it deserves: about 3 for a quarter turn.
    static float WheelAngle(const Vector3& heading, const Vector3& direction);

private:
    Vector3 WayTo(const Vector3& target);
    float AvoidanceGain() const;
    float KeepDistance(float angle) const;
    void NoticeBlow();
    float Filter(float angle);
    float Record(float angle);
    float Range(float AIProfile::*range) const;

    AIPlayer& driver_;
    static constexpr int kHistory = 16;
    std::array<float, kHistory> history_{};
    int next_ = 0;
    float slide_ = 0.0f;
    int shock_ = 0; // 0 to 4, by the strength of the blow
    float shockLeft_ = 0.0f;
    bool makesWay_ = false;
};
