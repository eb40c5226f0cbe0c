#include "shapes/side_road.h"

#include "art/colour.h"

#include <algorithm>

namespace
{
// The side road's points, then the main road from the exit back to the entry.
Course LapBy(const Course& road, const SideRoadPlan& plan)
{
    constexpr float kSpacing = 12.0f;
    std::vector<Vector3> points{road.At(plan.from).place};
    points.insert(points.end(), plan.points.begin(), plan.points.end());
    const float shared = road.Length() - (plan.to - plan.from);
    const int count = static_cast<int>(shared / kSpacing);
    for (int i = 0; i < count; ++i)
        points.push_back(road.At(plan.to + shared * static_cast<float>(i) / static_cast<float>(count)).place);
    return Course(points);
}
} // namespace

SideRoad::SideRoad(const Course& road, const SideRoadPlan& plan, float edge,
                   const std::function<float(const Vector3& place)>& heightAt)
    : lap_(LapBy(road, plan)), from_(plan.from), to_(plan.to), roadLength_(road.Length())
{
    const Vector3 end = road.At(plan.to).place;
    length_ = lap_.FindNearest(end.x, end.z).distance;

    // At the junctions both share the same ground, whatever the road's banking.
    constexpr float kSpacing = 1.25f, kApproach = 12.0f;
    const auto settled = [&](const Vector3& place)
    {
        const float away = road.FindNearest(place.x, place.z).away;
        return std::lerp(heightAt(place), place.y, Smooth(edge, edge + kApproach, away));
    };
    const int count = static_cast<int>(length_ / kSpacing);
    for (int i = 0; i <= count; ++i)
    {
        const float distance = length_ * static_cast<float>(i) / static_cast<float>(count);
        Station& station = stations_.emplace_back(lap_.At(distance));
        station.distance = distance;
        const float left = settled(station.At(-kHalfWidth)), right = settled(station.At(kHalfWidth));
        station.place.y = (left + right) / 2;
        station.right.y = (right - left) / (2 * kHalfWidth);
        station.right = Normalized(station.right);
        station.up = Cross(station.forward, station.right);
    }
}

SideRoad SideRoad::Reversed() const
{
    SideRoad reversed = *this;
    reversed.lap_ = lap_.Reversed();
    reversed.begin_ = lap_.Length() - length_ - begin_;
    reversed.from_ = roadLength_ - to_;
    reversed.to_ = roadLength_ - from_;
    std::ranges::reverse(reversed.stations_);
    for (Station& station : reversed.stations_)
    {
        station.forward = -station.forward;
        station.right = -station.right;
        station.distance = length_ - station.distance;
    }
    return reversed;
}

const Station& SideRoad::FindNearest(float x, float z) const
{
    return stations_[NearestOf(stations_, x, z,
                               [](const Station& station) -> const Vector3& { return station.place; })];
}

float SideRoad::Away(float x, float z) const
{
    const Vector3& nearest = FindNearest(x, z).place;
    return std::hypot(nearest.x - x, nearest.z - z);
}
