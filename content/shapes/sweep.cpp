#include "shapes/sweep.h"

#include "art/colour.h"
#include "core/trigonometry.h"

#include <algorithm>
#include <functional>

namespace
{
constexpr int kSamplesPerPoint = 64;

// A curve through points is tightest at the points, unlike a road: this rounds such corners off by a metre or
// less. The last sample repeats the first.
void RoundOff(std::vector<Vector3>& samples)
{
    constexpr int kTimes = 80;
    const size_t count = samples.size() - 1;
    for (int i = 0; i < kTimes; ++i)
    {
        const std::vector<Vector3> old = samples;
        for (size_t k = 0; k <= count; ++k)
            samples[k] = 0.25f * (old[(k + count - 1) % count] + 2 * old[k % count] + old[(k + 1) % count]);
    }
}
// On the curve through the points; whole numbers are the points themselves.
Vector3 PointAt(const std::vector<Vector3>& points, float parameter)
{
    const size_t n = points.size();
    const auto i = static_cast<size_t>(parameter);
    const float t = parameter - static_cast<float>(i);
    const Vector3 &a = points[(i + n - 1) % n], &b = points[i % n], &c = points[(i + 1) % n],
                  &d = points[(i + 2) % n];
    return b + 0.5f * t * ((c - a) + t * (2 * a - 5 * b + 4 * c - d + t * (3 * (b - c) + d - a)));
}

float HeightOf(const Crest& crest, float distance)
{
    const float past = distance - crest.at;
    if (past < -crest.up || past > crest.down)
        return 0.0f;
    const float climbed = 1 + past / crest.up;
    return crest.height * (past < 0 ? climbed * climbed : 1 - Smooth(0, crest.down, past));
}
} // namespace

Course::Course(const std::vector<Vector3>& points, const Banking& banking, std::span<const Crest> crests)
    : banking_(banking)
{
    const size_t count = points.size() * kSamplesPerPoint;
    for (size_t i = 0; i <= count; ++i)
        samples_.push_back(PointAt(points, static_cast<float>(i) / kSamplesPerPoint));
    RoundOff(samples_);
    Measure();
    for (const Crest& crest : crests)
        for (size_t i = 0; i <= count; ++i)
            samples_[i].y += HeightOf(crest, distances_[i]);
    if (!crests.empty())
        Measure();
}

Course Course::Reversed() const
{
    Course reversed = *this;
    std::ranges::reverse(reversed.samples_);
    reversed.Measure();
    return reversed;
}

void Course::Measure()
{
    length_ = 0.0f;
    distances_.clear();
    for (size_t i = 0; i < samples_.size(); ++i)
    {
        if (i > 0)
            length_ += ::Length(samples_[i] - samples_[i - 1]);
        distances_.push_back(length_);
    }
}

Station Course::At(float distance) const
{
    const auto place = [this](float along)
    {
        along -= std::floor(along / length_) * length_;
        const size_t next = static_cast<size_t>(
            std::clamp<std::ptrdiff_t>(std::ranges::upper_bound(distances_, along) - distances_.begin(), 1,
                                       static_cast<std::ptrdiff_t>(distances_.size()) - 1));
        const float t = (along - distances_[next - 1]) / (distances_[next] - distances_[next - 1]);
        return samples_[next - 1] + t * (samples_[next] - samples_[next - 1]);
    };
    constexpr float kReach = 2.0f;
    const Vector3 before = place(distance - kReach), after = place(distance + kReach);

    Station station;
    station.place = place(distance);
    station.distance = distance;
    station.forward = Normalized(after - before);
    const Vector3 level = Normalized(Cross({0, 1, 0}, station.forward));
    // A right-hand corner has its centre on the right, and the road banks that way.
    const auto direction = [&](float along)
    { return Normalized(place(along + kReach) - place(along - kReach)); };
    const float over = banking_.over;
    const float bend = Dot(direction(distance + over) - direction(distance - over), level) / (2 * over);
    const float lean = std::clamp(bend * 20.0f, -1.0f, 1.0f) * banking_.lean;
    station.right = Normalized(level - Vector3{0, lean, 0});
    station.up = Cross(station.forward, station.right);
    return station;
}

std::vector<Station> Course::Stations(float spacing) const
{
    const int count = static_cast<int>(std::ceil(length_ / spacing));
    std::vector<Station> stations;
    for (int i = 0; i <= count; ++i)
    {
        stations.push_back(
            At(i == count ? 0.0f : length_ * static_cast<float>(i) / static_cast<float>(count)));
        stations.back().distance = length_ * static_cast<float>(i) / static_cast<float>(count);
    }
    return stations;
}

float Course::RadiusAt(float distance) const
{
    constexpr float kReach = 8.0f;
    const Vector3 before = At(distance - kReach).forward, after = At(distance + kReach).forward;
    const float turn = ArcCos(std::clamp(Dot(before, after), -1.0f, 1.0f));
    return 2 * kReach / std::max(turn, 1e-4f);
}

Course::Nearest Course::FindNearest(float x, float z) const
{
    const size_t i = NearestOf(samples_, x, z, std::identity());
    return {distances_[i], std::hypot(samples_[i].x - x, samples_[i].z - z), samples_[i].y};
}

float Course::HeightAround(float x, float z) const
{
    float sum = 0.0f, weights = 0.0f;
    for (const Vector3& sample : samples_)
    {
        const float dx = sample.x - x, dz = sample.z - z, square = dx * dx + dz * dz + 1.0f;
        const float weight = 1.0f / (square * square);
        sum += weight * sample.y;
        weights += weight;
    }
    return sum / weights;
}

void Sweep(MeshBuilder& mesh, std::span<const Station> stations, const Band& band, const Region& region)
{
    const GroundLook& look = LookOf(band.ground);
    const float width = std::hypot(band.to.x - band.from.x, band.to.y - band.from.y);
    // Adjusts the texture's width so that whole repeats cover the band exactly.
    const float across = band.isPrinted ? 1.0f : std::max(std::round(width / look.across), 1.0f);
    const float stretch = band.isPrinted ? width / look.across : 1.0f;
    // Whole repeats around a closed course.
    const float length = stations.back().distance - stations.front().distance;
    const float along = std::max(std::round(length / (look.along * stretch)), 1.0f) / length;

    // Textures are upright, and read from left to right as seen from the track: against the driving direction
    // on the right-hand side.
    const bool isOnTheRight = band.to.y > band.from.y;
    const auto corner = [&](const Station& station, const Vector2& place, float share)
    {
        const float away = (station.distance - stations.front().distance) * along;
        const Vector2 texture = !look.isUpright ? Vector2{share * across, -away}
                                : isOnTheRight  ? Vector2{-away, (1 - share) * across}
                                                : Vector2{away, share * across};
        const Vector3 position = station.At(place.x, place.y);
        if (LiesOverLand(band.ground))
            return Corner{position, {}, {position.x / look.across, -position.z / look.along}};
        return Corner{position, {}, texture};
    };
    for (size_t i = 0; i + 1 < stations.size(); ++i)
    {
        const Corner a = corner(stations[i], band.from, 0), b = corner(stations[i + 1], band.from, 0),
                     c = corner(stations[i + 1], band.to, 1), d = corner(stations[i], band.to, 1);
        if (!region)
        {
            mesh.AddQuad(band.ground, a, b, c, d);
            continue;
        }
        mesh.AddTrimmed(band.ground, {a, b, c}, region);
        mesh.AddTrimmed(band.ground, {a, c, d}, region);
    }
}
