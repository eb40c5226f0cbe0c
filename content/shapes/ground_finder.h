#pragma once

#include "shapes/mesh.h"

#include <optional>
#include <vector>

// Finds the ground below any point of a stage, for placing things on it.
class GroundFinder
{
public:
    explicit GroundFinder(const std::vector<Patch>& patches);

    struct Place
    {
        float height;
        Vector3 normal;
        Ground ground;
    };
    std::optional<Place> At(float x, float z) const; // the highest ground there

private:
    struct Triangle
    {
        Vector3 corners[3];
        Vector3 normals[3];
        Ground ground;
    };
    size_t SquareOf(float x, float z) const;

    std::vector<Triangle> triangles_;
    std::vector<std::vector<uint32_t>> squares_;
};
