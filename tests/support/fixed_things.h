#pragma once

#include "world/track_scene.h"
#include "writers/static_tree_writer.h"

#include <vector>

// Puts static objects into a scene by way of the stage's static tree file.
class FixedThings
{
public:
    void Add(Renderable& thing, const Vector3& centre, const Vector3& half)
    {
        things_.push_back(&thing);
        boxes_.push_back({centre, half});
    }

    void StandIn(TrackScene& scene) const
    {
        const StaticTreeFile file = WriteStaticTree(boxes_);
        scene.staticTree.Read(file.bytes, "fixed things");
        for (size_t i = 0; i < things_.size(); ++i)
            scene.staticTree.Bind(file.leaves[i], *things_[i]);
    }

private:
    std::vector<Renderable*> things_;
    std::vector<LeafBox> boxes_;
};
