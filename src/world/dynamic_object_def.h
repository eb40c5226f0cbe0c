#pragma once

#include "physics/rigid_body.h"
#include "render/mesh_node.h"

#include <string>

// An object that can be knocked over, as defined in the stage's file and shared by all its placements.
struct DynamicObjectDef
{
    // Appearance and collision shape.
    struct State
    {
        LodTable lods;
        BodyShape shape;
        bool isUsable = true; // a body's origin must be inside its box
    };

    State intact, broken;
    int stateCount = 0; // 0 if its boxes are unusable and it cannot be created, 2 if it can break
    float boundingRadius = 0.0f;

    // From the visible meshes.
    void ComputeRadius();
};

// One such object on this stage.
struct DynamicObjectPlacement
{
    std::string name;
    std::string kind; // name of its table in dynamic_objects.ked
    Matrix4 matrix;
    int group = -1; // of objects that wake up together
    DynamicObjectDef* definition = nullptr;
};
