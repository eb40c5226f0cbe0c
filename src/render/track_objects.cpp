#include "render/track_objects.h"

#include "render/camera_node.h"
#include "render/render_queue.h"

#include <algorithm>
#include <cmath>

namespace
{
struct DetailDistances
{
    float cull, fadeStart, fadeEnd;
};

// For large and small trees.
constexpr DetailDistances kDetailLevels[][2] = {
    {{400, 0, 1}, {200, 0, 1}},
    {{400, 45, 85}, {200, 30, 60}},
    {{1024, 120, 180}, {256, 60, 100}},
};
constexpr int kFinest = 2;

const DetailDistances* detailDistances = kDetailLevels[kFinest];

float DepthOf(const Vector3& position, const CameraNode& camera)
{
    return Dot(position - camera.world.Translation(), camera.world.Row(2));
}

// Opacity of a tree's billboard, 0 to 255.
uint32_t BillboardAlpha(float distance, const DetailDistances& distances)
{
    const float faded = (distance - distances.fadeStart) / (distances.fadeEnd - distances.fadeStart);
    return static_cast<uint32_t>(std::lrint(std::clamp(faded, 0.0f, 1.0f) * 255.0f));
}
} // namespace

void SetDetailDistances(int level)
{
    detailDistances = kDetailLevels[level == 0 || level == 1 ? level : kFinest];
}

void TrackDecoration::Submit(const CameraNode& camera, uint32_t, RenderQueue& queue)
{
    const Vector3 forward = camera.world.Row(2);
    const float extent = 0.9f * (std::abs(forward.x * halfSize.x) + std::abs(forward.y * halfSize.y) +
                                 std::abs(forward.z * halfSize.z));
    // Blended surfaces are sorted far to near by their far side, opaque ones by their near side.
    const bool isBlended = (surface->flags & Surface::kBlended) != 0;
    const float depth = DepthOf(centre, camera) + (isBlended ? extent : -extent);
    queue.Add(surface->Bucket(), {surface, nullptr, depth, 0});
}

void TrackMeshInstance::Submit(const CameraNode& camera, uint32_t, RenderQueue& queue)
{
    const Vector3 position = world->Translation();
    const float distance = Length(position - camera.world.Translation()) * camera.lodScale;
    const Mesh* mesh = SelectLod(*lods, distance);
    if (!mesh)
        return;
    const float depth = DepthOf(position, camera);
    for (Surface* surface : mesh->surfaces)
        queue.Add(surface->Bucket(), {surface, world, depth, drawParameter});
}

Sphere TrackMeshInstance::WorldSphere() const
{
    const Bounds& bounds = lods->levels[0].mesh->bounds;
    return {TransformPoint(bounds.centre, *world), bounds.radius};
}

void TrackMeshInstance::SubmitCoarsest(RenderQueue& queue) const
{
    if (const Mesh* mesh = lods->levels[lods->count - 1].mesh)
        for (Surface* surface : mesh->surfaces)
            queue.Add(surface->Bucket(), {surface, world, 0.0f, drawParameter});
}

void TrackLodObject::Submit(const CameraNode& camera, uint32_t, RenderQueue& queue)
{
    const DetailDistances& distances = detailDistances[lodClass];
    const float distance = DepthOf(matrix.Translation(), camera) * camera.lodScale;
    if (distance > distances.cull)
        return;
    const uint32_t farAlpha = farBillboard ? BillboardAlpha(distance, distances) : 0;
    const uint32_t nearAlpha = 255 - farAlpha;
    if (nearAlpha > 0)
    {
        if (baseSurface)
            queue.Add(BUCKET_TREE_BASES, {baseSurface, nullptr, 0.0f, 0});
        if (nearSurface)
            queue.Add(BUCKET_TREE_SURFACES + lodClass,
                      {nearSurface, nullptr, distance, nearAlpha << 24 | 0xFFFFFF});
        if (elements)
            queue.Add(BUCKET_TREE_ELEMENTS + lodClass, {elements, this, distance, nearAlpha << 24});
    }
    if (farAlpha > 0)
        queue.Add(BUCKET_TREE_BILLBOARDS + lodClass, {nullptr, farBillboard, distance, farAlpha << 24});
}

void SubmitBillboard(const CameraNode& camera, const TrackLodObject& object, RenderQueue& queue)
{
    const float distance = DepthOf(object.matrix.Translation(), camera) * camera.lodScale;
    if (object.farBillboard && distance <= kDetailLevels[kFinest][object.lodClass].cull)
        queue.Add(BUCKET_TREE_BILLBOARDS + object.lodClass,
                  {nullptr, object.farBillboard, distance, 0xFF000000});
}
