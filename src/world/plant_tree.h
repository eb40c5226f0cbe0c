#pragma once

#include "core/byte_reader.h"
#include "core/maths.h"
#include "render/frustum.h"
#include "world/visibility_set.h"

#include <string>
#include <vector>

// Finds the plants in a view: small clusters of them in a tree of halves, from a stage's file
// geometry/plant_vdb.gen. What grows in a cluster is the same run of the `PlantDatabase`.
class PlantTree
{
public:
    void Read(ByteView bytes, const std::string& path);
    size_t ClusterCount() const { return clusters_.size(); }

    struct VisibleCluster
    {
        uint32_t run;
        float sortKey; // how far it reaches beyond the view's near plane
    };
    // Adds what lies in the view, without what is hidden from its place.
    void Cull(const FrustumPlanes& frustum, const VisibilitySet::View& view,
              std::vector<VisibleCluster>& visible) const;

private:
    struct Cluster
    {
        Vector3 centre, halfSize;
        uint32_t number; // in the visibility set
        uint32_t run;
    };
    // The cluster's number when the last two bits are set. Otherwise they are an axis, and all of the
    // word is the place on it where the node is split; the halves are the nodes 2n and 2n + 1.
    static constexpr uint32_t kLeaf = 3;

    struct Walk;
    void CullNode(Walk& walk, const Vector3& low, const Vector3& high, size_t node, uint32_t mask) const;

    std::vector<Cluster> clusters_;
    std::vector<uint32_t> words_; // of node 1, 2, ...
    Vector3 minimum_, maximum_;
};
