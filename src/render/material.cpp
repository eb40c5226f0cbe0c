#include "render/material.h"

#include "render/render_device.h"

void Material::UseShader(int index)
{
    RenderDevice& device = *GetRenderDevice();
    shader = device.GetShader(index);
    shaderIndex = index;
    bucket = blendMode != 0 ? device.TLayer(index) : device.OLayer(index);
}
