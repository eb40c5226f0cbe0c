#include "render/line_batch.h"

#include "render/surface.h"

#include <algorithm>

namespace
{
constexpr size_t kVerticesPerDraw = 4096;
} // namespace

void LineBatch::Add(const Vector3& start, uint32_t startColour, const Vector3& end, uint32_t endColour)
{
    vertices_.push_back({start.x, start.y, start.z, startColour, 0.0f, 0.0f});
    vertices_.push_back({end.x, end.y, end.z, endColour, 0.0f, 0.0f});
}

void LineBatch::Flush(RenderDevice& device, Shader* shader)
{
    if (vertices_.empty())
        return;
    device.SetWorldIdentity();
    material_.shader = shader;
    if (device.BeginMaterial(&material_) > 0)
        device.BeginPass(0);
    for (size_t first = 0; first < vertices_.size(); first += kVerticesPerDraw)
    {
        Surface lines;
        lines.format = kSpriteVertexFormat;
        lines.stride = sizeof(SpriteVertex);
        lines.primitive = PrimitiveType::Lines;
        lines.vertexCount = static_cast<int>(std::min(kVerticesPerDraw, vertices_.size() - first));
        lines.primitiveCount = lines.vertexCount / 2;
        lines.vertexData = &vertices_[first];
        device.DrawSurface(&lines, 0);
    }
    device.EndMaterial();
    vertices_.clear();
}
