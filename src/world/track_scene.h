#pragma once

#include "render/scene_node.h"
#include "world/plant_tree.h"
#include "world/static_tree.h"

#include <memory>
#include <span>
#include <vector>

class CameraNode;

// Where a movable object is to be found.
struct QuadtreeEntry
{
    RegisteredNode* node;
    size_t index; // in the scene's list
    Vector3 centre;
    float radius;
    float cullRadius; // how large it counts when small things are left out
};

// Everything on a track that can be seen, by its place.
class TrackScene
{
public:
    // Movable objects, with a radius of their own to be left out by, or 0.
    void Insert(RegisteredNode& node, float cullRadius = 0.0f);
    void RemoveObject(RegisteredNode& node);
    // Finds the place of what has moved; once for each frame.
    void FlushPendingUpdates();

    std::span<const std::unique_ptr<QuadtreeEntry>> Movable() const { return movable_; }

    // What the camera sees. Movable things smaller than a pixel are left out: `pixelScale` is
    // how many pixels a length of 1 covers at a distance of 1.
    void CullForView(std::vector<VisibleObject>& visible, const CameraNode& camera, float pixelScale) const;

    // The clusters of plants that the camera sees up to so many metres.
    void CullPlants(std::vector<PlantTree::VisibleCluster>& visible, const CameraNode& camera,
                    float farDistance) const;

    // The ground and what stands on it for good. The objects belong to the track.
    StaticTree staticTree;
    PlantTree plantTree;
    VisibilitySet visibility;

private:
    std::vector<std::unique_ptr<QuadtreeEntry>> movable_;
};
