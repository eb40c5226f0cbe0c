#pragma once

#include "core/maths.h"

#include <vector>

// A smooth line on the map: the centre or a border of a road. The main road's lines are closed. Those of
// another route branch off the main road's matching line and rejoin it.
class AIBorderLine
{
public:
    AIBorderLine() = default;
    // The linked line must outlive this one. Without one, the line is closed.
    explicit AIBorderLine(std::vector<Vector3> points, const AIBorderLine* linked = nullptr);
    void Link(int start, int end)
    {
        startLink_ = start;
        endLink_ = end;
    }

    bool IsClosed() const { return !linked_; }
    int Count() const { return static_cast<int>(points_.size()); }
    float Length() const { return length_; }
    // Also defined before the first point and after the last.
    const Vector3& ControlPoint(int i) const;
    int NearestControlPoint(const Vector3& position) const;

    // Parameters run from 0 at the first point to 1 at the end of the line.
    Vector3 PointAt(float parameter) const;
    struct Nearest
    {
        Vector3 point;
        float parameter = 0.0f;
    };
    Nearest FindNearestPoint(const Vector3& position, float from, float to) const;

private:
    int NumSegments() const { return IsClosed() ? Count() : Count() - 1; }
    float SegmentLength(int i) const;
    Vector3 OnSegment(int i, float t) const;

    std::vector<Vector3> points_;
    float length_ = 0.0f;
    const AIBorderLine* linked_ = nullptr;
    int startLink_ = 0, endLink_ = 0; // control points of the linked line
};
