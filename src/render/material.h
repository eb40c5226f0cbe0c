#pragma once

#include "core/maths.h"
#include "render/shader_numbers.h"

#include <cstdint>
#include <string>

class Shader;
class Texture;

enum MaterialFlags : uint32_t
{
    MATERIAL_TWO_SIDED = 0x1,
    MATERIAL_NO_DEPTH_WRITE = 0x2,
    MATERIAL_CLAMP_U0 = 0x4,
    MATERIAL_CLAMP_V0 = 0x8,
    MATERIAL_CLAMP_U1 = 0x10,
    MATERIAL_CLAMP_V1 = 0x20,
    MATERIAL_ALPHA_TEST = 0x40,
    MATERIAL_COLOUR_FACTOR = 0x80, // the colour word is the texture factor
    MATERIAL_CUTOUT = 0x2000,      // may be drawn with hard edges when the player turns soft ones off
    // Other bits belong to single creators and their shader classes.
};

// How a surface is drawn.
struct Material
{
    Texture* textures[4] = {}; // not owned: the texture manager's group holds them
    Shader* shader = nullptr;  // the shader of the index below; null means SHADER_PICTURE
    uint32_t blendMode = BLEND_OFF;
    uint32_t alphaReference = 8;
    Vector4 colour1{1, 1, 1, 1};
    Vector4 colour2;
    Vector4 colour3;
    Vector4 colour4{1, 1, 1, 1};
    float power = 0.0f;
    uint32_t colourWord = 0xFFFFFFFF; // ARGB
    uint32_t flags = 0;
    std::string name;
    uint32_t transparentLayer = 0; // lower layers are drawn first
    uint32_t shaderIndex = SHADER_PICTURE;
    uint32_t bucket = 0;       // of the render queue
    uint32_t drawOrderKey = 0; // not 0 only while a bucket is sorted

    // Takes the shader of the device's list, and the bucket that it has for the blend mode.
    void UseShader(int index);
};
