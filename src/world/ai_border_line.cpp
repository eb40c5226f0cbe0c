#include "world/ai_border_line.h"

#include <algorithm>
#include <limits>

namespace
{
float MapDistanceSq(const Vector3& a, const Vector3& b)
{
    return (a.x - b.x) * (a.x - b.x) + (a.z - b.z) * (a.z - b.z);
}

// The point on the line from a to b that is nearest to the position, 0 to 1.
float NearestOnStraight(const Vector3& point, const Vector3& a, const Vector3& b)
{
    const float lengthSq = MapDistanceSq(a, b);
    if (lengthSq == 0)
        return 0;
    const float along = (point.x - a.x) * (b.x - a.x) + (point.z - a.z) * (b.z - a.z);
    return std::clamp(along / lengthSq, 0.0f, 1.0f);
}
} // namespace

AIBorderLine::AIBorderLine(std::vector<Vector3> points, const AIBorderLine* linked)
    : points_(std::move(points)), linked_(linked)
{
    for (int i = 0; i < NumSegments(); ++i)
        length_ += SegmentLength(i);
    if (linked && !points_.empty())
        Link(linked->NearestControlPoint(points_.front()), linked->NearestControlPoint(points_.back()));
}

const Vector3& AIBorderLine::ControlPoint(int i) const
{
    const int count = Count();
    if (!linked_)
        return points_[i < 0 ? (i + count + 1) % count : i % count];
    if (i < 0)
        return linked_->ControlPoint(i + startLink_);
    if (i >= count)
        return linked_->ControlPoint(i - count + endLink_);
    return points_[i];
}

int AIBorderLine::NearestControlPoint(const Vector3& position) const
{
    const auto nearer = [&](const Vector3& a, const Vector3& b)
    { return MapDistanceSq(a, position) < MapDistanceSq(b, position); };
    return static_cast<int>(std::ranges::min_element(points_, nearer) - points_.begin());
}

float AIBorderLine::SegmentLength(int i) const
{
    return ::Length(ControlPoint(i + 1) - ControlPoint(i));
}

Vector3 AIBorderLine::OnSegment(int i, float t) const
{
    return CatmullRom(ControlPoint(i - 1), ControlPoint(i), ControlPoint(i + 1), ControlPoint(i + 2), t);
}

Vector3 AIBorderLine::PointAt(float parameter) const
{
    float left = std::max(parameter, 0.0f) * length_;
    int segment = 0;
    for (; segment + 1 < NumSegments() && left > SegmentLength(segment); ++segment)
        left -= SegmentLength(segment);
    const float length = SegmentLength(segment);
    return OnSegment(segment, length > 0 ? std::min(left / length, 1.0f) : 0.0f);
}

AIBorderLine::Nearest AIBorderLine::FindNearestPoint(const Vector3& position, float from, float to) const
{
    constexpr int kPieces = 30; // per segment of the curve
    Nearest nearest{PointAt(from), from};
    float best = std::numeric_limits<float>::max();
    float before = 0; // m
    for (int i = 0; i < NumSegments(); ++i)
    {
        const float length = SegmentLength(i);
        if (before + length >= from * length_ && before <= to * length_)
        {
            Vector3 start = OnSegment(i, 0);
            for (int piece = 0; piece < kPieces; ++piece)
            {
                const Vector3 end = OnSegment(i, static_cast<float>(piece + 1) / kPieces);
                const float t = NearestOnStraight(position, start, end);
                const Vector3 point = start + t * (end - start);
                const float away = MapDistanceSq(point, position);
                if (away < best)
                {
                    best = away;
                    nearest = {point,
                               (before + (static_cast<float>(piece) + t) / kPieces * length) / length_};
                }
                start = end;
            }
        }
        before += length;
    }
    return nearest;
}
