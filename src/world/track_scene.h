#pragma once

#include "render/scene_node.h"
#include "world/plant_tree.h"
#include "world/static_tree.h"

#include <memory>
#include <span>
#include <vector>

class CameraNode;

// The position of a movable object, for culling.
struct QuadtreeEntry
{
    RegisteredNode* node;
    size_t index; // in the scene's list
    Vector3 centre;
    float radius;
    float cullRadius; // size that counts when small objects are left out
};

// Finds the visible objects on a track.
class TrackScene
{
public:
    // For movable objects. `cullRadius` is their size when small objects are left out, or 0 for the real one.
    void Insert(RegisteredNode& node, float cullRadius = 0.0f);
    void RemoveObject(RegisteredNode& node);
    // Updates the positions of all objects that have moved. Once per frame.
    void FlushPendingUpdates();

    std::span<const std::unique_ptr<QuadtreeEntry>> Movable() const { return movable_; }

    // What the camera sees. Movable objects smaller than a pixel are left out; `pixelScale` is the number of
    // pixels that a length of 1 covers at a distance of 1.
    void CullForView(std::vector<VisibleObject>& visible, const CameraNode& camera, float pixelScale) const;

    // The clusters of plants that the camera sees, up to a distance in metres.
    void CullPlants(std::vector<PlantTree::VisibleCluster>& visible, const CameraNode& camera,
                    float farDistance) const;

    // The ground and everything fixed to it. The track owns the objects.
    StaticTree staticTree;
    PlantTree plantTree;
    VisibilitySet visibility;

private:
    std::vector<std::unique_ptr<QuadtreeEntry>> movable_;
};
