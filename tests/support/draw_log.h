#pragma once

#include "support/counting_device.h"

#include <vector>

// Logs what is drawn, and how.
class DrawLog : public CountingDevice
{
public:
    struct Draw
    {
        const Surface* surface;
        const Material* material;
        Vector3 place; // of the world matrix
        uint32_t word;
        uint32_t colour; // of the first vertex, if the vertices are in memory
    };
    std::vector<Draw> log;

    int BeginMaterial(Material* material) override
    {
        material_ = material;
        return CountingDevice::BeginMaterial(material);
    }
    void DrawSurface(Surface* surface, uint32_t word) override
    {
        const auto* vertices = static_cast<const SpriteVertex*>(surface->vertexData);
        const bool hasColour = vertices && surface->stride == sizeof(SpriteVertex);
        log.push_back({surface, material_, GetWorld().Translation(), word, hasColour ? vertices->colour : 0});
    }

private:
    const Material* material_ = nullptr;
};
