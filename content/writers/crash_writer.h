#pragma once

#include "core/byte_reader.h"
#include "core/maths.h"

#include <string>
#include <vector>

// How the meshes of a car dent: its crash.dat.
struct CrashSource
{
    struct Point
    {
        Vector3 rest, crushed, restNormal, crushedNormal;
    };
    // In the order of the mesh's surfaces.
    struct Surface
    {
        Bytes vertices; // as the model has them
        std::vector<Point> points;
    };
    struct Mesh
    {
        std::string node; // whose finest mesh it is
        std::vector<Surface> surfaces;
    };

    std::vector<Mesh> meshes;
};

Bytes WriteCrashData(const CrashSource& source);
