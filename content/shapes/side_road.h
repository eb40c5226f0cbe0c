#pragma once

#include "shapes/sweep.h"

// Another way round a part of a lap: it leaves the road, and comes back to it further on.
struct SideRoadPlan
{
    float from, to;              // metres along the road
    std::vector<Vector3> points; // of its middle, between those places
};

class SideRoad
{
public:
    static constexpr float kHalfWidth = 4.5f, kFence = 7.0f, kBank = 12.0f; // metres from its middle

    // `heightAt` is that of the road's own ground, from which it comes and into which it runs, up to `edge`
    // metres from the road's middle.
    SideRoad(const Course& road, const SideRoadPlan& plan, float edge,
             const std::function<float(const Vector3& place)>& heightAt);
    SideRoad Reversed() const;

    const Course& Lap() const { return lap_; } // the whole lap by way of it
    float From() const { return from_; }       // metres along the road
    float To() const { return to_; }
    float Length() const { return length_; }
    Station At(float distance) const { return lap_.At(begin_ + distance); }
    float RadiusAt(float distance) const { return lap_.RadiusAt(begin_ + distance); }
    // A bit more than a metre apart, from one end to the other.
    std::span<const Station> Stations() const { return stations_; }

    const Station& FindNearest(float x, float z) const;
    float Away(float x, float z) const; // from its middle, on the map

private:
    Course lap_;
    float from_, to_, roadLength_;
    float begin_ = 0.0f, length_ = 0.0f; // in that lap
    std::vector<Station> stations_;
};
