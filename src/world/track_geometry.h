#pragma once

#include "render/material.h"
#include "render/mesh_node.h"
#include "render/track_objects.h"
#include "world/dynamic_object_def.h"

#include <deque>
#include <vector>

// What trees of one size are drawn with.
struct TreeMaterials
{
    Material* base = nullptr; // of large trees, for all
    Material* nearSurface = nullptr;
    Material* elements = nullptr;
    Material* billboard = nullptr;
};

// All that a stage's file geometry/track_geom.w32 holds: the ground and what is built on it, trees, the
// things that can be knocked over, and places with a name.
struct TrackGeometry
{
    std::deque<Material> materials;
    std::vector<Surface> surfaces;
    std::vector<Mesh> meshes;
    std::deque<TrackDecoration> decorations;
    std::deque<TrackLodObject> trees;
    TreeMaterials treeMaterials[2]; // for large trees and small ones

    std::deque<SceneNode> dummies; // of this stage
    Matrix4 placementTransform;
    std::deque<DynamicObjectDef> definitions;
    std::vector<DynamicObjectPlacement> placements; // on this stage
    int groupCount = 0;                             // of things that wake together
};
