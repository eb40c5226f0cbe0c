#pragma once

#include "render/frustum.h"
#include "render/scene_node.h"

#include <memory>
#include <vector>

class CameraNode;

struct VisibleObject
{
    Renderable* object;
    uint32_t planeMask; // the planes of the view that it may reach beyond
};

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
    // The ground and what stands on it for good. The objects belong to the track.
    void AddFixed(Renderable& object, const Vector3& centre, const Vector3& halfSize);
    // Movable objects, with a radius of their own to be left out by, or 0.
    void Insert(RegisteredNode& node, float cullRadius = 0.0f);
    void RemoveObject(RegisteredNode& node);
    // Finds the place of what has moved; once for each frame.
    void FlushPendingUpdates();

    // What the camera sees. Movable things smaller than a pixel are left out: `pixelScale` is
    // how many pixels a length of 1 covers at a distance of 1.
    void CullForView(std::vector<VisibleObject>& visible, const CameraNode& camera, float pixelScale) const;

private:
    struct FixedObject
    {
        Renderable* object;
        Vector3 centre, halfSize;
    };

    std::vector<FixedObject> fixed_;
    std::vector<std::unique_ptr<QuadtreeEntry>> movable_;
};
