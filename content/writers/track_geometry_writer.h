#pragma once

#include "writers/model_writer.h"
#include "writers/static_tree_writer.h"

#include <array>
#include <optional>
#include <string>
#include <vector>

// All that is seen of a stage, for its files geometry/track_geom.w32 and geometry/track_bvh.gen.
struct TrackGeometrySource
{
    static constexpr uint32_t kAllVariants = 0xE000; // the stages A, B and C of a track

    // An upright picture that turns to the camera, with a part of the texture in sixteenths.
    struct Billboard
    {
        Vector3 centre;
        float halfWidth, halfHeight;
        std::array<uint8_t, 4> cells; // left, top, right, bottom
        uint32_t colour = 0xFFFFFFFF; // of trees seen from afar
    };

    struct Tree
    {
        bool isSmall = false;
        Matrix4 place{};
        Vector3 scale{1, 1, 1};
        // Surfaces. Leaves are Billboards in the tree's own space, each with a colour of the list below.
        std::optional<uint32_t> trunk{}, nearSurface{}, leaves{};
        uint32_t firstColour = 0;
        std::optional<Billboard> fromAfar{};
        std::optional<uint32_t> material{}; // of the picture from afar
        LeafBox box{};
    };

    // A thing that can be knocked over, whole or broken.
    struct State
    {
        std::vector<uint32_t> models; // one to three, from fine to coarse
        LeafBox box;                  // which must hold the models' origin
    };

    struct Kind
    {
        uint32_t intact = 0; // a state
        std::optional<uint32_t> broken{};
    };

    struct Thing
    {
        std::string name, script; // its table in dynamic_objects.ked
        Matrix4 place;
        uint32_t kind = 0;
        std::optional<uint32_t> group{}; // things that wake together
        uint32_t variants = kAllVariants;
    };

    std::vector<ModelSource::Material> materials;
    std::vector<ModelSource::Surface> surfaces;
    std::vector<uint32_t> decorations; // the surfaces that stand for good
    std::vector<uint32_t> leafColours; // ARGB
    std::vector<Tree> trees;
    std::vector<std::vector<uint32_t>> models; // the surfaces of each
    std::vector<ModelSource::Dummy> dummies;
    std::vector<State> states;
    std::vector<Kind> kinds;
    std::vector<Thing> things;
    uint32_t groupCount = 0;
};

struct TrackGeometryFiles
{
    Bytes geometry, tree, colours; // the last is lighting/vertexcolors_w1.w32: what trees name their own by
};
TrackGeometryFiles WriteTrackGeometry(const TrackGeometrySource& source);
