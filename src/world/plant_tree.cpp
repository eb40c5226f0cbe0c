#include "world/plant_tree.h"

#include <bit>

void PlantTree::Read(ByteView bytes, const std::string& path)
{
    ByteReader file(bytes, path);
    file.Take(12, "unused bytes");
    clusters_ =
        file.ReadArray<Cluster>(file.ReadCount(sizeof(Cluster), "clusters of plants"), "clusters of plants");
    for (size_t i = 0; i < clusters_.size(); ++i)
        clusters_[i].run = static_cast<uint32_t>(i);
    file.Take(4, "unused bytes");
    minimum_ = file.Read<Vector3>("the plants' box");
    maximum_ = file.Read<Vector3>("the plants' box");
    words_ = file.ReadArray<uint32_t>(file.ReadCount(4, "nodes"), "nodes");

    // Each path from the root must end in a cluster of its own.
    std::vector<bool> isTaken(clusters_.size());
    std::vector<bool> isReached(words_.size() + 1);
    if (!clusters_.empty() && words_.empty())
        file.Refuse("expected nodes for %zu clusters", clusters_.size());
    if (!clusters_.empty())
        isReached[1] = true;
    for (size_t node = 1; node <= words_.size(); ++node)
    {
        const uint32_t word = words_[node - 1];
        if (!isReached[node])
            continue;
        if ((word & kLeaf) == kLeaf)
        {
            const uint32_t offset = word & ~kLeaf;
            const size_t cluster = offset / sizeof(Cluster);
            if (offset % sizeof(Cluster) != 0 || cluster >= clusters_.size() || isTaken[cluster])
                file.Refuse("node %zu has the cluster at %u of %zu", node, offset, clusters_.size());
            isTaken[cluster] = true;
            continue;
        }
        if (2 * node + 1 > words_.size())
            file.Refuse("node %zu: expected its children among %zu nodes, found them at %zu", node,
                        words_.size(), 2 * node);
        isReached[2 * node] = isReached[2 * node + 1] = true;
    }
}

struct PlantTree::Walk
{
    const FrustumPlanes& frustum;
    const VisibilitySet::View& view;
    std::vector<VisibleCluster>& visible;
};

void PlantTree::Cull(const FrustumPlanes& frustum, const VisibilitySet::View& view,
                     std::vector<VisibleCluster>& visible) const
{
    Walk walk{frustum, view, visible};
    if (!clusters_.empty())
        CullNode(walk, minimum_, maximum_, 1, FrustumPlanes::kAll);
}

void PlantTree::CullNode(Walk& walk, const Vector3& low, const Vector3& high, size_t node,
                         uint32_t mask) const
{
    const uint32_t word = words_[node - 1];
    if ((word & kLeaf) == kLeaf)
    {
        const Cluster& cluster = clusters_[(word & ~kLeaf) / sizeof(Cluster)];
        if (!walk.view.IsVisible(cluster.number) ||
            !walk.frustum.SeesBox(cluster.centre, cluster.halfSize, mask))
            return;
        const FrustumPlanes::Plane& near = walk.frustum.planes[0];
        walk.visible.push_back({cluster.run, Dot(near.normal, cluster.centre) + near.distance +
                                                 Dot(near.absoluteNormal, cluster.halfSize)});
        return;
    }
    if (!walk.frustum.SeesBox((low + high) * 0.5f, (high - low) * 0.5f, mask))
        return;
    // Clusters overlap the plane between them: to both sides horizontally, and only upwards in height.
    constexpr float kOver = 3.0f, kOverUp = 2.5f;
    const int axis = static_cast<int>(word & 3);
    const float split = std::bit_cast<float>(word);
    Vector3 firstHigh = high, secondLow = low;
    firstHigh[axis] = split + (axis == 1 ? kOverUp : kOver);
    secondLow[axis] = split - (axis == 1 ? 0.0f : kOver);
    CullNode(walk, low, firstHigh, 2 * node, mask);
    CullNode(walk, secondLow, high, 2 * node + 1, mask);
}
