#pragma once

#include "render/model.h"
#include "render/track_objects.h"
#include "world/dynamic_object_def.h"

#include <array>
#include <deque>
#include <functional>
#include <vector>

class StaticTree;

// Materials shared by all trees of one size.
struct TreeMaterials
{
    Material* base = nullptr; // of large trees, at any distance
    Material* nearSurface = nullptr;
    Material* elements = nullptr;
    Material* billboard = nullptr;
};

// The contents of a stage's file geometry/track_geom.w32: the ground and buildings, trees, movable objects,
// and named dummies.
class TrackGeometry
{
public:
    struct Source
    {
        Model::MaterialCallback makeMaterial;
        // Stages of the same track can share the file. Each uses the objects that have its bit.
        uint32_t variant = 0x2000;
        // Distances at which a movable object's three levels of detail start.
        std::array<float, 3> lodDistances{};
        // Vertices and leaves refer to these colours by index. May be empty.
        std::vector<uint32_t> colours;
        std::function<void(float share)> advance = [](float) {};
    };

    // Binds all fixed objects to the leaves of the tree.
    void Read(ByteView bytes, const std::string& path, const Source& source, StaticTree& tree);

    std::vector<Surface> surfaces;
    std::vector<Mesh> meshes;
    std::deque<TrackDecoration> decorations;
    std::deque<TrackLodObject> trees;
    TreeMaterials treeMaterials[2]; // for large and small trees

    std::deque<SceneNode> dummies; // on this stage
    Matrix4 placementTransform;
    std::deque<DynamicObjectDef> definitions;
    std::vector<DynamicObjectPlacement> placements; // on this stage
    int groupCount = 0;                             // of objects that wake up together

private:
    friend class TrackGeometryReader;

    std::vector<Bytes> blocks_; // tree billboards
    std::vector<Billboard> farBillboards_;
    std::vector<uint32_t> leafColours_;
};
