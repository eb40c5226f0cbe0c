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
    uint32_t planeMask; // frustum planes that it may cross
};

// A bounding volume hierarchy of everything fixed on a stage, from its file geometry/track_bvh.gen. The file
// only has the boxes. The stage's geometry binds an object to each leaf.
class StaticTree
{
public:
    void Read(ByteView bytes, const std::string& path);

    size_t LeafCount() const { return leaves_.size(); }
    // The caller keeps the object. If a leaf is bound twice, the last object counts.
    void Bind(size_t leaf, Renderable& object) { leaves_[leaf].object = &object; }
    // Adds the objects in view, except those hidden from the camera's position.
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
        uint32_t first; // first leaf, or first of two child nodes
        uint32_t count; // of leaves; 0 if it has child nodes
    };

    std::vector<Leaf> leaves_;
    std::vector<Node> nodes_;
};
