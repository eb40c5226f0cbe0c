#include "camera/catmull_rom_spline.h"

#include <algorithm>
#include <optional>

namespace
{
constexpr int kTableChords = 500; // per piece, to measure the path once
constexpr int kChords = 30;       // per piece, for later queries

// The point nearest to a position, on a section of a path that is sampled as a polyline.
struct Projection
{
    float fraction = 0.0f; // of the section
    int segment = 0;       // between two samples
};

Vector3 OnGround(const Vector3& point)
{
    return {point.x, 0.0f, point.z};
}
} // namespace

CatmullRomSpline::CatmullRomSpline(std::vector<Vector3> points) : points_(std::move(points))
{
    float length = 0.0f;
    for (int i = 0; i < Size(); ++i)
    {
        lengths_.push_back(length);
        Vector3 from = points_[i];
        for (int j = 1; j <= kTableChords && i + 1 < Size(); ++j)
        {
            const Vector3 to = Evaluate({i, static_cast<float>(j) / kTableChords});
            length += Length(to - from);
            from = to;
        }
    }
}

float CatmullRomSpline::KeyParameter(int i) const
{
    return i >= Size() - 1 ? 1.0f : static_cast<float>(i) / static_cast<float>(Size() - 1);
}

float CatmullRomSpline::FrameParameter(CameraKey key) const
{
    return key.index >= Size() - 1
               ? 1.0f
               : (static_cast<float>(key.index) + key.fraction) / static_cast<float>(Size() - 1);
}

CameraKey CatmullRomSpline::KeyAt(float parameter) const
{
    const float place = std::min(parameter, 1.0f) * static_cast<float>(Size() - 1);
    const int index = static_cast<int>(place);
    return {index, place - static_cast<float>(index)};
}

Vector3 CatmullRomSpline::Evaluate(CameraKey key) const
{
    return CurveThrough(Size(), key, [this](int i) { return points_[i]; });
}

float CatmullRomSpline::ArcLengthAt(float parameter) const
{
    const CameraKey key = KeyAt(std::max(parameter, 0.0f));
    float length = lengths_[key.index];
    Vector3 from = points_[key.index];
    for (int j = 0; j < kChords && key.index + 1 < Size(); ++j)
    {
        const float covered = std::min(key.fraction * kChords - static_cast<float>(j), 1.0f);
        if (covered <= 0.0f)
            break;
        const Vector3 to = Evaluate({key.index, static_cast<float>(j + 1) / kChords});
        length += Length(to - from) * covered;
        from = to;
    }
    return length;
}

float CatmullRomSpline::ParameterAtArcLength(float metres) const
{
    if (metres <= 0.0f)
        return 0.0f;
    if (metres >= lengths_.back())
        return 1.0f;
    const int piece = static_cast<int>(std::ranges::upper_bound(lengths_, metres) - lengths_.begin()) - 1;
    float length = lengths_[piece];
    Vector3 from = points_[piece];
    for (int j = 0; j < kChords; ++j)
    {
        const Vector3 to = Evaluate({piece, static_cast<float>(j + 1) / kChords});
        const float chord = Length(to - from);
        if (metres < length + chord)
            return FrameParameter({piece, (static_cast<float>(j) + (metres - length) / chord) / kChords});
        length += chord;
        from = to;
    }
    return KeyParameter(piece + 1);
}

CatmullRomSpline2D::CatmullRomSpline2D(std::vector<Vector3> points)
    : CatmullRomSpline(
          [&points]
          {
              std::ranges::transform(points, points.begin(), OnGround);
              return std::move(points);
          }())
{
}

float CatmullRomSpline2D::NearestParameter(const Vector3& position, float previous) const
{
    constexpr int kSegments = 19, kRefinements = 3;
    if (Size() == 1)
        return 0.0f;
    const Vector3 point = OnGround(position);

    // Empty if the point lies past the end of the section.
    const auto project = [&](float start, float spacing) -> std::optional<Projection>
    {
        Vector3 from = Evaluate(start);
        for (int k = 0; k < kSegments; ++k)
        {
            const Vector3 to = Evaluate(start + static_cast<float>(k + 1) * spacing);
            const float lengthSq = LengthSq(to - from);
            if (lengthSq < 1e-5f)
                return Projection{static_cast<float>(k) / kSegments, k};
            const float along = Dot(point - from, to - from) / lengthSq;
            if (along <= 1.0f)
                return Projection{(static_cast<float>(k) + std::max(along, 0.0f)) / kSegments, k};
            from = to;
        }
        return std::nullopt;
    };

    // Narrows down the section around the previous result. If it ends too early, moves on to the next.
    int last = std::min(KeyAt(previous).index + 1, Size() - 1);
    float start = KeyParameter(last - 1), end = KeyParameter(last), nearest = 0.0f;
    for (int refined = 0; refined < kRefinements;)
    {
        start = std::max(start, 0.0f);
        end = std::min(end, 1.0f);
        const float spacing = (end - start) / kSegments;
        if (const auto found = project(start, spacing))
        {
            nearest = start + found->fraction * (end - start);
            const float centre = start + static_cast<float>(found->segment) * spacing;
            start = centre - 2.0f * spacing;
            end = centre + 2.0f * spacing;
            ++refined;
            continue;
        }
        nearest = end;
        start = end - spacing;
        end = KeyParameter(++last);
        refined += last >= Size();
    }
    return std::clamp(nearest, 0.0f, 1.0f);
}
