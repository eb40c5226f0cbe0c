#pragma once

#include "core/byte_reader.h"
#include "core/maths.h"

#include <string>
#include <vector>

// How a car's meshes deform: its crash.dat.
struct CrashSource
{
    struct Point
    {
        Vector3 rest, crushed, restNormal, crushedNormal;
    };
    // In the order of the mesh's surfaces.
    struct Surface
    {
        Bytes vertices; // in the model's layout
        std::vector<Point> points;
    };
    struct Mesh
    {
        std::string node; // the node that has this as its finest mesh
        std::vector<Surface> surfaces;
    };

    std::vector<Mesh> meshes;
};

Bytes WriteCrashData(const CrashSource& source);
