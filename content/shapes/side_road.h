#pragma once

#include "shapes/sweep.h"

// An alternative route for part of a lap, which leaves the road and rejoins it.
struct SideRoadPlan
{
    float from, to;              // m along the road
    std::vector<Vector3> points; // of its centre line, between the ends
};

class SideRoad
{
public:
    static constexpr float kHalfWidth = 4.5f, kFence = 7.0f, kBank = 12.0f; // m from its centre line

    // `heightAt` gives the height of the main road's ground, which the side road joins at both ends. It is
    // valid up to `edge` metres from the main road's centre line.
    SideRoad(const Course& road, const SideRoadPlan& plan, float edge,
             const std::function<float(const Vector3& place)>& heightAt);
    SideRoad Reversed() const;

    const Course& Lap() const { return lap_; } // the whole lap by this route
    float From() const { return from_; }       // m along the road
    float To() const { return to_; }
    float Length() const { return length_; }
    Station At(float distance) const { return lap_.At(begin_ + distance); }
    float RadiusAt(float distance) const { return lap_.RadiusAt(begin_ + distance); }
    // Just over a metre apart, from one end to the other.
    std::span<const Station> Stations() const { return stations_; }

    const Station& FindNearest(float x, float z) const;
    float Away(float x, float z) const; // horizontal distance from its centre line

private:
    Course lap_;
    float from_, to_, roadLength_;
    float begin_ = 0.0f, length_ = 0.0f; // m along that lap
    std::vector<Station> stations_;
};
