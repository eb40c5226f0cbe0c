#pragma once

#include <string>

namespace platform
{
enum class ShaderStage
{
    Vertex,
    Pixel,
};

// The uniform blocks of every shader. The first two hold the registers that the
// effects name, 16 bytes each.
enum ConstantBlock
{
    BLOCK_VERTEX = 0,
    BLOCK_PIXEL = 1,
    BLOCK_DEVICE = 2,
};

// What the device itself tells each shader.
struct DeviceConstants
{
    float shiftX = 0, shiftY = 0; // moves everything by almost half a pixel, in clip space
    int alphaCompare = 0;         // bits: less 1, equal 2, greater 4
    int alphaReference = 0;       // 0 to 255
    float viewportX = 0, viewportY = 0, viewportWidth = 1, viewportHeight = 1;

    bool operator==(const DeviceConstants&) const = default;
};

// The number with which a vertex's part reaches its shader; -1 for an unknown semantic.
int VertexInputLocation(const std::string& semantic);

struct CompiledShader
{
    std::string text;          // for the graphics driver
    std::string alphaTestText; // of a pixel shader: drops pixels by their alpha
    std::string error;         // empty when it worked
};

// HLSL in, GLSL out. `function` is the one that runs for each vertex or pixel.
CompiledShader CompileHlsl(ShaderStage stage, const std::string& text, const std::string& function,
                           const std::string& fileName);

// For vertices that lie in the target's pixels already, with so many texture coordinates.
std::string PixelPositionVertexShader(int textureCoordinates);
} // namespace platform
