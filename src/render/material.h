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
    MATERIAL_COLOUR_FACTOR = 0x80, // passes the colour word to the pixel shader
    MATERIAL_CUTOUT = 0x2000,      // may be drawn with hard edges if the player turns off soft ones
    // Other bits are private to the code that creates the material, and to its shader class.
};

// How a surface is drawn.
struct Material
{
    Texture* textures[4] = {}; // not owned: the texture manager's group holds them
    Shader* shader = nullptr;  // the shader for `shaderIndex`; null means SHADER_PICTURE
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
    uint32_t bucket = 0;       // in the render queue
    uint32_t drawOrderKey = 0; // used only while a bucket is being sorted, otherwise 0

    // Sets a shader from the device's list, and its bucket for the blend mode.
    void UseShader(int index);
};
