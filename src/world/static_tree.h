#pragma once

#include "core/byte_reader.h"
#include "core/maths.h"
#include "render/frustum.h"
#include "world/visibility_set.h"

#include <string>
#include <vector>

class Renderable;

struct VisibleObject
{
    Renderable* object;
    uint32_t planeMask; // the planes of the view that it may reach beyond
};

// Boxes in boxes around all that stands on a stage for good, from its file geometry/track_bvh.gen.
// The tree only knows places: the stage's geometry says what stands there.
class StaticTree
{
public:
    void Read(ByteView bytes, const std::string& path);

    size_t LeafCount() const { return leaves_.size(); }
    // The object belongs to the caller. The last one for a leaf stays.
    void Bind(size_t leaf, Renderable& object) { leaves_[leaf].object = &object; }
    // Adds what lies in the view, without what is hidden from its place.
    void Cull(const FrustumPlanes& frustum, const VisibilitySet::View& view,
              std::vector<VisibleObject>& visible) const;

private:
    struct Leaf
    {
        Vector3 centre, halfSize;
        uint32_t number; // in the visibility set
        Renderable* object;
    };
    struct Node
    {
        Vector3 centre, halfSize;
        uint32_t first; // of its leaves, or the first of its two nodes
        uint32_t count; // of leaves; 0 for a node with two nodes
    };

    std::vector<Leaf> leaves_;
    std::vector<Node> nodes_;
};
