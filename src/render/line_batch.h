#pragma once

#include "render/material.h"
#include "render/render_device.h"

#include <vector>

// Coloured lines in the world, collected until they are flushed.
class LineBatch
{
public:
    void Add(const Vector3& start, uint32_t startColour, const Vector3& end, uint32_t endColour);
    void Flush(RenderDevice& device, Shader* shader);

private:
    std::vector<SpriteVertex> vertices_;
    Material material_;
};
