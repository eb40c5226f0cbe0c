#pragma once

#include "core/maths.h"

#include <vector>

// A key frame, and the fraction of the way to the next one: 0 to 1.
struct CameraKey
{
    int index = 0;
    float fraction = 0.0f;
};

// Interpolates between `count` values. Past either end, the curve continues as if mirrored there.
template <typename ValueAt> auto CurveThrough(int count, CameraKey key, ValueAt valueAt)
{
    const int i = key.index;
    const auto from = valueAt(i);
    if (i + 1 >= count)
        return from;
    const auto to = valueAt(i + 1);
    const auto before = i > 0 ? valueAt(i - 1) : from * 2.0f - to;
    const auto after = i + 2 < count ? valueAt(i + 2) : to * 2.0f - from;
    return CatmullRom(before, from, to, after, key.fraction);
}

// A smooth path through points. Its parameter runs from 0 to 1, and each piece between two points gets an
// equal share, whatever its length.
class CatmullRomSpline
{
public:
    CatmullRomSpline() = default;
    explicit CatmullRomSpline(std::vector<Vector3> points);

    int Size() const { return static_cast<int>(points_.size()); }
    float KeyParameter(int i) const; // for a point; 1 from the last one on
    float FrameParameter(CameraKey key) const;
    CameraKey KeyAt(float parameter) const;
    Vector3 Evaluate(float parameter) const { return Evaluate(KeyAt(parameter)); }

    // In metres along the path.
    float ArcLengthAt(float parameter) const;
    float ParameterAtArcLength(float metres) const;

private:
    Vector3 Evaluate(CameraKey key) const;

    std::vector<Vector3> points_;
    std::vector<float> lengths_; // from the first point to each point
};

// The same on the ground: heights count as 0.
class CatmullRomSpline2D : public CatmullRomSpline
{
public:
    CatmullRomSpline2D() = default;
    explicit CatmullRomSpline2D(std::vector<Vector3> points);

    // The parameter nearest to something that moves along the path. Searches around the previous result, and
    // then further ahead.
    float NearestParameter(const Vector3& position, float previous) const;
};
