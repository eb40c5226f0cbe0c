#pragma once

#include "render/model.h"
#include "render/track_objects.h"
#include "world/dynamic_object_def.h"

#include <array>
#include <deque>
#include <functional>
#include <vector>

class StaticTree;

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
class TrackGeometry
{
public:
    struct Source
    {
        Model::MaterialCallback makeMaterial;
        // Stages of one track may share the file; each has what bears its bit.
        uint32_t variant = 0x2000;
        // From how far off the first, second and third shape of a thing is shown.
        std::array<float, 3> lodDistances{};
        // What vertices and leaves name by number; may be empty.
        std::vector<uint32_t> colours;
        std::function<void(float share)> advance = [](float) {};
    };

    // The tree finds what stands for good.
    void Read(ByteView bytes, const std::string& path, const Source& source, StaticTree& tree);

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

private:
    friend class TrackGeometryReader;

    std::vector<Bytes> blocks_; // billboards of trees
    std::vector<Billboard> farBillboards_;
    std::vector<uint32_t> leafColours_;
};
