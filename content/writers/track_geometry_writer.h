#pragma once

#include "writers/model_writer.h"
#include "writers/static_tree_writer.h"

#include <array>
#include <optional>
#include <string>
#include <vector>

// Everything visible on a stage, for its geometry/track_geom.w32 and geometry/track_bvh.gen.
struct TrackGeometrySource
{
    static constexpr uint32_t kAllVariants = 0xE000; // the variants A, B and C of a track

    // An upright sprite that turns towards the camera. `cells` is its part of the texture, in sixteenths.
    struct Billboard
    {
        Vector3 centre;
        float halfWidth, halfHeight;
        std::array<uint8_t, 4> cells; // left, top, right, bottom
        uint32_t colour = 0xFFFFFFFF; // of distant trees
    };

    struct Tree
    {
        bool isSmall = false;
        Matrix4 place{};
        Vector3 scale{1, 1, 1};
        // Surfaces. Leaves are Billboards in the tree's own space, each with a colour from the list below.
        std::optional<uint32_t> trunk{}, nearSurface{}, leaves{};
        uint32_t firstColour = 0;
        std::optional<Billboard> fromAfar{};
        std::optional<uint32_t> material{}; // of the sprite for distant trees
        LeafBox box{};
    };

    // An object that can be knocked over, intact or broken.
    struct State
    {
        std::vector<uint32_t> models; // one to three levels of detail, finest first
        LeafBox box;                  // must contain the models' origin
    };

    struct Kind
    {
        uint32_t intact = 0; // index of a state
        std::optional<uint32_t> broken{};
    };

    struct Thing
    {
        std::string name, script; // its table in dynamic_objects.ked
        Matrix4 place;
        uint32_t kind = 0;
        std::optional<uint32_t> group{}; // objects that wake up together
        uint32_t variants = kAllVariants;
    };

    std::vector<ModelSource::Material> materials;
    std::vector<ModelSource::Surface> surfaces;
    std::vector<uint32_t> decorations; // surfaces that never move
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
    Bytes geometry, tree, colours; // `colours` is lighting/vertexcolors_w1.w32, which trees index
};
TrackGeometryFiles WriteTrackGeometry(const TrackGeometrySource& source);
