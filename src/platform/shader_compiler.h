#pragma once

#include <string>

namespace platform
{
enum class ShaderStage
{
    Vertex,
    Pixel,
};

// The uniform blocks of every shader. The first two hold the registers that effects name, 16 bytes each.
enum ConstantBlock
{
    BLOCK_VERTEX = 0,
    BLOCK_PIXEL = 1,
    BLOCK_DEVICE = 2,
};

// Constants that the device sets for every shader.
struct DeviceConstants
{
    float shiftX = 0, shiftY = 0; // moves everything by almost half a pixel, in clip space
    int alphaCompare = 0;         // bits: less 1, equal 2, greater 4
    int alphaReference = 0;       // 0 to 255
    float viewportX = 0, viewportY = 0, viewportWidth = 1, viewportHeight = 1;

    bool operator==(const DeviceConstants&) const = default;
};

// The input location for a vertex element, or -1 for an unknown semantic.
int VertexInputLocation(const std::string& semantic);

struct CompiledShader
{
    std::string text;          // GLSL
    std::string alphaTestText; // pixel shaders only: the same with an alpha test
    std::string error;         // empty on success
};

// Translates HLSL to GLSL. `function` is the entry point.
CompiledShader CompileHlsl(ShaderStage stage, const std::string& text, const std::string& function,
                           const std::string& fileName);

// For vertices that are already in the target's pixels, with this many texture coordinates.
std::string PixelPositionVertexShader(int textureCoordinates);
} // namespace platform
