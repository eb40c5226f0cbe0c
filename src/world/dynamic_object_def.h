#pragma once

#include "physics/rigid_body.h"
#include "render/mesh_node.h"

#include <string>

// A thing that can be knocked over, as the stage's file has it. All placements share it.
struct DynamicObjectDef
{
    // How it looks and what it touches.
    struct State
    {
        LodTable lods;
        BodyShape shape;
        bool isUsable = true; // a body's origin must lie in its box
    };

    State intact, broken;
    int stateCount = 0; // 0: its boxes are of no use, and it is never made; 2: it can break
    float boundingRadius = 0.0f;

    // From the shapes that are seen.
    void ComputeRadius();
};

// One of those things on this stage.
struct DynamicObjectPlacement
{
    std::string name;
    std::string kind; // its table in dynamic_objects.ked
    Matrix4 matrix;
    int group = -1; // of those that wake together
    DynamicObjectDef* definition = nullptr;
};
