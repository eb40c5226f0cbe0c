#pragma once

#include "shapes/mesh.h"

#include <span>

// A point on a track, with axes aligned to the driving direction.
struct Station
{
    Vector3 place;
    Vector3 forward, right, up;
    float distance = 0.0f; // along the track

    Vector3 At(float side, float height = 0.0f) const { return place + right * side + up * height; }
};

// A jump across the road. The ramp is steepest at its lip.
struct Crest
{
    float at;       // m along the track, of the lip
    float height;   // m
    float up, down; // lengths of the ramp and of the landing, on either side of the lip
};

// How a road banks in its corners.
struct Banking
{
    float lean = 0.0f; // m of height per metre across, in a corner of 20 m radius
    // Metres along the road, before and after a corner, over which the banking fades in and out.
    float over = 2.0f;
};

// The index of the nearest point on the map. `placeOf` returns the position of an element.
template <typename Places, typename PlaceOf>
size_t NearestOf(const Places& places, float x, float z, PlaceOf placeOf)
{
    size_t nearest = 0;
    float least = 1e9f, leastSquare = least * least;
    for (size_t i = 0; i < places.size(); ++i)
    {
        const Vector3& place = placeOf(places[i]);
        const float dx = place.x - x, dz = place.z - z;
        // The square root is the expensive part, so it is taken only for better candidates.
        if (dx * dx + dz * dz > leastSquare)
            continue;
        const float away = std::hypot(dx, dz);
        if (away < least)
        {
            nearest = i;
            least = away;
            leastSquare = away * away * 1.00001f;
        }
    }
    return nearest;
}

// A closed curve through given points.
class Course
{
public:
    explicit Course(const std::vector<Vector3>& points, const Banking& banking = {},
                    std::span<const Crest> crests = {});
    Course Reversed() const; // the same curve in reverse, with the same start

    float Length() const { return length_; }
    Station At(float distance) const;
    // Evenly spaced once around; the last one repeats the first, at the full length.
    std::vector<Station> Stations(float spacing) const;
    float RadiusAt(float distance) const; // of the curve; huge on straights
    struct Nearest
    {
        float distance = 0.0f; // along the track
        float away = 0.0f;     // horizontal distance from its middle
        float height = 0.0f;   // of the track there
    };
    Nearest FindNearest(float x, float z) const;
    // A height that matches the track nearby and blends smoothly from one section to the next.
    float HeightAround(float x, float z) const;

private:
    void Measure();

    Banking banking_;
    float length_ = 0.0f;
    // Evenly spaced along the curve between its points; the last repeats the first.
    std::vector<Vector3> samples_;
    std::vector<float> distances_; // from the start to each sample
};

// Part of a cross-section between two points: metres to the right and up.
struct Band
{
    Ground ground;
    Vector2 from, to;       // from left to right for surfaces on the ground
    bool isPrinted = false; // a single row of undistorted textures, however high it is
};

// Extrudes the band along the stations, or only the part inside the region.
void Sweep(MeshBuilder& mesh, std::span<const Station> stations, const Band& band, const Region& region = {});
