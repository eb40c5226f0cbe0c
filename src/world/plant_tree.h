#pragma once

#include "core/byte_reader.h"
#include "core/maths.h"
#include "render/frustum.h"
#include "world/visibility_set.h"

#include <string>
#include <vector>

// Finds the plants in a view, as small clusters in a binary tree from the stage's file
// geometry/plant_vdb.gen. Each cluster has the same index as its run in the `PlantDatabase`.
class PlantTree
{
public:
    void Read(ByteView bytes, const std::string& path);
    size_t ClusterCount() const { return clusters_.size(); }

    struct VisibleCluster
    {
        uint32_t run;
        float sortKey; // distance from the near plane to its far end
    };
    // Adds the clusters in the view, except those hidden from the camera's position.
    void Cull(const FrustumPlanes& frustum, const VisibilitySet::View& view,
              std::vector<VisibleCluster>& visible) const;

private:
    struct Cluster
    {
        Vector3 centre, halfSize;
        uint32_t number; // in the visibility set
        uint32_t run;
    };
    // If the last two bits are set, the word is the offset of a cluster. Otherwise those bits are an axis,
    // and the whole word is the coordinate at which the node is split into nodes 2n and 2n + 1.
    static constexpr uint32_t kLeaf = 3;

    struct Walk;
    void CullNode(Walk& walk, const Vector3& low, const Vector3& high, size_t node, uint32_t mask) const;

    std::vector<Cluster> clusters_;
    std::vector<uint32_t> words_; // of nodes 1, 2, ...
    Vector3 minimum_, maximum_;
};
