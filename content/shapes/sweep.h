#pragma once

#include "shapes/mesh.h"

#include <span>

// A place on a track with the directions of someone who drives there.
struct Station
{
    Vector3 place;
    Vector3 forward, right, up;
    float distance = 0.0f; // along the track

    Vector3 At(float side, float height = 0.0f) const { return place + right * side + up * height; }
};

// A rise across a track, off which cars fly. Its lip is the steepest place of the way up.
struct Crest
{
    float at;       // metres along the track, of the lip
    float height;   // metres
    float up, down; // metres along the track on both sides of the lip
};

// How a road leans into its bends.
struct Banking
{
    float lean = 0.0f; // metres of height for each metre across, in a bend of 20 m radius
    float over = 2.0f; // metres along the road, before and behind, over which it begins and ends
};

// The number of the place that lies nearest on the map. `placeOf` gives the place of one of them.
template <typename Places, typename PlaceOf>
size_t NearestOf(const Places& places, float x, float z, PlaceOf placeOf)
{
    size_t nearest = 0;
    float least = 1e9f, leastSquare = least * least;
    for (size_t i = 0; i < places.size(); ++i)
    {
        const Vector3& place = placeOf(places[i]);
        const float dx = place.x - x, dz = place.z - z;
        // A root costs more than all the rest, so only who might be nearer is measured.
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

// A closed line through points, and every place along it.
class Course
{
public:
    explicit Course(const std::vector<Vector3>& points, const Banking& banking = {},
                    std::span<const Crest> crests = {});
    Course Reversed() const; // the same places the other way round, from the same start

    float Length() const { return length_; }
    Station At(float distance) const;
    // Evenly spread from start to start; the last is the first again, at the whole length.
    std::vector<Station> Stations(float spacing) const;
    float RadiusAt(float distance) const; // of the bend; huge where the road is straight
    struct Nearest
    {
        float distance = 0.0f; // along the track
        float away = 0.0f;     // from its middle, on the map
        float height = 0.0f;   // of the track there
    };
    Nearest FindNearest(float x, float z) const;
    // A height that agrees with the track beside it and goes over smoothly from one piece to another.
    float HeightAround(float x, float z) const;

private:
    void Measure();

    Banking banking_;
    float length_ = 0.0f;
    std::vector<Vector3> samples_; // of the curve, evenly spread between its points; the last is the first
    std::vector<float> distances_; // from the start to each sample
};

// Between two places of a cross-section: metres to the right and up.
struct Band
{
    Ground ground;
    Vector2 from, to;       // from left to right for what lies on the ground
    bool isPrinted = false; // one row of pictures that keep their shape, however high it is
};

// Draws the band along the stations, or what of it lies in the region.
void Sweep(MeshBuilder& mesh, std::span<const Station> stations, const Band& band, const Region& region = {});
