#include "world/sprite_strip.h"

#include "render/material_pass.h"
#include "render/surface.h"

void SpriteStrip::AddRibbon(std::span<const SpriteVertex> vertices)
{
    if (vertices.empty())
        return;
    if (!vertices_.empty())
    {
        // With an even number of extra vertices, all ribbons keep the same winding.
        vertices_.push_back(vertices_.back());
        vertices_.push_back(vertices.front());
    }
    vertices_.insert(vertices_.end(), vertices.begin(), vertices.end());
}

void SpriteStrip::AddQuad(const SpriteVertex (&corners)[4])
{
    AddRibbon(std::array{corners[0], corners[1], corners[3], corners[2]});
}

void SpriteStrip::Draw(Material& material)
{
    // The device's buffer for such vertices holds about 40,000.
    constexpr size_t kPerDraw = 32768;
    if (vertices_.size() < 4)
        return;
    RenderDevice& device = *GetRenderDevice();
    device.SetWorldIdentity();
    DrawPasses(device, material,
               [&]
               {
                   for (size_t first = 0; first + 2 < vertices_.size(); first += kPerDraw)
                   {
                       Surface strip;
                       strip.format = kSpriteVertexFormat;
                       strip.stride = sizeof(SpriteVertex);
                       strip.primitive = PrimitiveType::TriangleStrip;
                       // The next part starts with the last two vertices of this one.
                       strip.vertexCount = static_cast<int>(std::min(kPerDraw + 2, vertices_.size() - first));
                       strip.primitiveCount = strip.vertexCount - 2;
                       strip.vertexData = &vertices_[first];
                       device.DrawSurface(&strip, 0);
                   }
               });
}
