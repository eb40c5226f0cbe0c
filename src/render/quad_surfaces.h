#pragma once

#include "render/material_pass.h"
#include "render/surface.h"

#include <algorithm>
#include <cstring>
#include <span>

// Draws textured quads that are rebuilt for every view. Each has four vertices, in order around its edge.
// Calls draw(Surface&) once for each batch that fits into a draw.
template <typename Draw>
void ForEachQuadSurface(RenderDevice& device, std::span<const SpriteVertex> vertices, Material& material,
                        Draw draw)
{
    constexpr size_t kQuadsInOneDraw = 4096; // as many as the shared index buffer holds
    Surface surface;
    surface.material = &material;
    surface.format = kSpriteVertexFormat;
    surface.stride = sizeof(SpriteVertex);
    surface.indexBuffer = device.GetQuadIndexBuffer();
    for (size_t first = 0; first < vertices.size(); first += surface.vertexCount)
    {
        surface.vertexCount = static_cast<int>(std::min(vertices.size() - first, kQuadsInOneDraw * 4));
        surface.primitiveCount = surface.vertexCount / 2;
        surface.indexCount = surface.primitiveCount * 3;
        surface.vertexBuffer = device.GetDynamicVB(surface.format, surface.stride);
        const int bytes = surface.vertexCount * surface.stride;
        std::byte* target = surface.vertexBuffer ? surface.vertexBuffer->AppendLock(bytes) : nullptr;
        if (!target)
            continue;
        std::memcpy(target, &vertices[first], bytes);
        surface.baseVertex = surface.vertexBuffer->elementNumber;
        surface.vertexBuffer->Unlock();
        draw(surface);
    }
}

inline void DrawQuads(RenderDevice& device, std::span<const SpriteVertex> vertices, Material& material)
{
    device.SetWorldIdentity();
    ForEachQuadSurface(device, vertices, material,
                       [&](Surface& surface)
                       {
                           DrawPasses(
                               device, material, [&] { device.DrawSurface(&surface, 0); }, Passes::First);
                       });
}
