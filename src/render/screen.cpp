#include "render/screen.h"

#include "render/render_device.h"

Vector2 ScreenScale()
{
    const RenderDevice& device = *GetRenderDevice();
    return {static_cast<float>(device.screenWidth) / kVirtualWidth,
            static_cast<float>(device.screenHeight) / kVirtualHeight};
}

Material PlainMaterial()
{
    Material material;
    material.blendMode = BLEND_ALPHA;
    material.UseShader(SHADER_COLOUR);
    return material;
}
