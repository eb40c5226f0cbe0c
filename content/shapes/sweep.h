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

// A closed line through points, and every place along it.
class Course
{
public:
    // `bank` leans the road into its bends: metres of height for each metre across, in a
    // bend of 20 m radius.
    Course(std::vector<Vector3> points, float bank);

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
    Vector3 PointAt(float parameter) const;

    std::vector<Vector3> points_;
    float bank_, length_ = 0.0f;
    std::vector<Vector3> samples_; // of the curve, evenly spread over the parameter
    std::vector<float> distances_; // from the start to each sample
};

// Between two places of a cross-section: metres to the right and up.
struct Band
{
    Ground ground;
    Vector2 from, to; // from left to right for what lies on the ground
};

// Draws the band along the stations.
void Sweep(MeshBuilder& mesh, std::span<const Station> stations, const Band& band);
