#include "render/mesh_node.h"

#include "render/camera_node.h"
#include "render/render_queue.h"

const Mesh* SelectLod(const LodTable& table, float distance)
{
    if (table.forcedLevel != -1)
        return table.levels[table.forcedLevel].mesh;
    int level = 0;
    while (level + 1 < table.count && distance > table.levels[level + 1].switchDistance)
        ++level;
    return table.levels[level].mesh;
}

void MeshNode::Submit(const CameraNode& camera, uint32_t, RenderQueue& queue)
{
    if (hidden)
        return;
    const Vector3 offset = world.Translation() - camera.world.Translation();
    const Mesh* mesh = SelectLod(lods, Length(offset) * camera.lodScale);
    if (!mesh)
        return;
    const float depth = Dot(offset, camera.world.Row(2));
    for (Surface* surface : mesh->surfaces)
    {
        if (bones.matrices)
            queue.Add(BUCKET_SKINNED, {surface, &bones, depth, drawParameter});
        else if ((surface->flags & Surface::kNotDrawn) == 0)
            queue.Add(surface->Bucket(), {surface, &world, depth, drawParameter});
    }
}
