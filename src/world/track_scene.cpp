/*
 * Keeps the movable objects of a track in a list and finds what a camera sees among them, the
 * fixed objects and the plants. A node and its entry point to each other, and the entry knows its
 * place in the list, so removal needs no search. Entries hold copies of the bounds: after a node
 * moves, culling uses the old sphere until FlushPendingUpdates has run.
 */
#include "world/track_scene.h"

#include "render/camera_node.h"

#include <utility>

namespace
{
void Place(QuadtreeEntry& entry)
{
    const Sphere sphere = entry.node->WorldSphere();
    entry.centre = sphere.centre;
    entry.radius = sphere.radius + 0.01f;
}

FrustumPlanes FrustumOf(const Matrix4& camera, const ProjectionRecord& projection)
{
    Matrix4 viewProjection;
    MatrixInverseAffine(camera, viewProjection);
    MatrixPostMultiply(viewProjection, BuildProjectionMatrix(projection));
    return Frustum::FromMatrix(viewProjection);
}
} // namespace

void TrackScene::Insert(RegisteredNode& node, float cullRadius)
{
    // Allocated one by one, so that the pointer kept in the node stays valid when the list grows
    // or is reordered.
    movable_.push_back(std::make_unique<QuadtreeEntry>());
    QuadtreeEntry& entry = *movable_.back();
    entry.node = &node;
    entry.index = movable_.size() - 1;
    Place(entry);
    entry.cullRadius = cullRadius > 0.0f ? cullRadius : entry.radius;
    node.spatialEntry = &entry;
}

void TrackScene::RemoveObject(RegisteredNode& node)
{
    if (!node.spatialEntry)
        return;
    const size_t index = node.spatialEntry->index;
    // The last entry fills the gap: removing index 1 of 4 moves entry 3 to place 1. For the last
    // entry itself the swap changes nothing.
    std::swap(movable_[index], movable_.back());
    movable_[index]->index = index;
    movable_.pop_back();
    node.spatialEntry = nullptr;
    // A node left in the pending list would make FlushPendingUpdates follow the pointer just
    // cleared.
    if (std::exchange(node.listed, false))
        std::erase(PendingUpdateList(), &node);
}

void TrackScene::FlushPendingUpdates()
{
    for (RegisteredNode* node : PendingUpdateList())
    {
        node->listed = false;
        Place(*node->spatialEntry);
    }
    PendingUpdateList().clear();
}

void TrackScene::CullForView(std::vector<VisibleObject>& visible, const CameraNode& camera,
                             float pixelScale) const
{
    const FrustumPlanes frustum = FrustumOf(camera.world, camera.projection);
    const FrustumPlanes::Plane& nearPlane = frustum.planes[0];

    staticTree.Cull(frustum, visibility.From(camera.world.Translation()), visible);
    for (const auto& entry : movable_)
    {
        uint32_t mask = FrustumPlanes::kAll;
        const float depth = Dot(nearPlane.normal, entry->centre) + nearPlane.distance;
        // With a scale of 1000, an object of cull radius 0.5 is dropped from a depth of 500 on.
        // Multiplying instead of dividing keeps the test valid at zero or negative depth, where
        // the object passes.
        if (frustum.SeesSphere(entry->centre, entry->radius, mask) && pixelScale * entry->cullRadius > depth)
            visible.push_back({entry->node, mask});
    }
}

void TrackScene::CullPlants(std::vector<PlantTree::VisibleCluster>& visible, const CameraNode& camera,
                            float farDistance) const
{
    if (plantTree.ClusterCount() == 0)
        return;
    // Works on a copy, so the camera keeps its own far plane.
    ProjectionRecord projection = camera.projection;
    projection.farPlane = farDistance;
    plantTree.Cull(FrustumOf(camera.world, projection), visibility.From(camera.world.Translation()), visible);
}
