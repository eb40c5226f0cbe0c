/*
 * Reads a tree of bounding boxes from a file, checks its links, and collects the bound objects in
 * view. Read comes first, then Bind gives the leaves their objects, and Cull descends from node 0
 * with a small stack instead of recursion. Each step down passes on the mask of frustum planes
 * that still need testing.
 */
#include "world/static_tree.h"

#include <array>

namespace
{
constexpr int kMaxDepth = 64; // deeper trees are refused, which limits the stack in Cull

// The layout in the file, shared by leaves and nodes, so its fields and size must not change.
struct FileRecord
{
    Vector3 centre, halfSize;
    uint32_t link, count;
};
} // namespace

void StaticTree::Read(ByteView bytes, const std::string& path)
{
    ByteReader file(bytes, path);
    const auto readRecords = [&file](const char* what)
    { return file.ReadArray<FileRecord>(file.ReadCount(sizeof(FileRecord), what), what); };
    file.Take(8, "unused bytes");
    leaves_.clear();
    // Reading again drops all bindings; until Bind is called, Cull passes over the leaf.
    for (const FileRecord& leaf : readRecords("leaves"))
        leaves_.push_back({leaf.centre, leaf.halfSize, leaf.link, nullptr});
    nodes_.clear();
    // A node's link is an offset in bytes. With records of 32 bytes, a link of 96 means index 3. A
    // leaf's link is used as it is.
    for (const FileRecord& node : readRecords("nodes"))
        nodes_.push_back({node.centre, node.halfSize, node.link / uint32_t{sizeof(FileRecord)}, node.count});

    // Child nodes must come after their parent and have no other parent, so that every search ends.
    std::vector<int> depths(nodes_.size());
    size_t covered = 0;
    for (size_t i = 0; i < nodes_.size(); ++i)
    {
        const Node& node = nodes_[i];
        covered += node.count;
        // The first test also ensures that node.count is at most leaves_.size(), so the
        // subtraction in the second cannot wrap around.
        if (node.count > 0 && (covered > leaves_.size() || node.first > leaves_.size() - node.count))
            file.Refuse("node %zu has leaves %u to %u of %zu", i, node.first, node.first + node.count,
                        leaves_.size());
        if (node.count > 0)
            continue;
        // The sum is made as size_t, since a huge index from the file would wrap around in 32
        // bits.
        if (node.first <= i || node.first + size_t{2} > nodes_.size() || depths[node.first] != 0)
            file.Refuse("node %zu: expected its children among %zu nodes, found them at %u", i, nodes_.size(),
                        node.first);
        depths[node.first] = depths[node.first + 1] = depths[i] + 1;
        if (depths[i] + 1 >= kMaxDepth)
            file.Refuse("expected fewer than %d levels of nodes", kMaxDepth);
    }
}

void StaticTree::Cull(const FrustumPlanes& frustum, const VisibilitySet::View& view,
                      std::vector<VisibleObject>& visible) const
{
    struct Open
    {
        uint32_t node, mask;
    };
    std::array<Open, kMaxDepth + 1> open; // one node waiting per depth, plus the last two
    int count = 0;
    if (!nodes_.empty())
        open[count++] = {0, FrustumPlanes::kAll};
    while (count > 0)
    {
        // This must be a copy, because the pushes below reuse the slot. SeesBox narrows the mask,
        // so the children skip planes that their parent is completely inside of.
        auto [i, mask] = open[--count];
        const Node& node = nodes_[i];
        // With a mask of 0 the node is completely in view, and so is everything in it.
        if (mask != 0 && !frustum.SeesBox(node.centre, node.halfSize, mask))
            continue;
        if (node.count == 0)
        {
            open[count++] = {node.first, mask};
            open[count++] = {node.first + 1, mask};
        }
        for (uint32_t k = node.first; k < node.first + node.count; ++k)
        {
            const Leaf& leaf = leaves_[k];
            // Each leaf narrows its own copy, as the node's mask is still needed for the next
            // leaf.
            uint32_t leafMask = mask;
            if (leaf.object && view.IsVisible(leaf.number) &&
                (mask == 0 || frustum.SeesBox(leaf.centre, leaf.halfSize, leafMask)))
                visible.push_back({leaf.object, leafMask});
        }
    }
}
