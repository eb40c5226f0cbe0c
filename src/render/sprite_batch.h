#pragma once

#include "render/render_device.h"

#include <vector>

class DrawContext;
class Shader;

// Textured quads in screen pixels, collected until the material changes or the batch is full.
class SpriteBatch
{
public:
    SpriteBatch(DrawContext& context, const class ShaderLibrary& shaders)
        : context_(context), shaders_(shaders)
    {
    }

    void SetMaterial(Material* material);
    // Both return the number of quads waiting.
    int Add(const SpriteVertex (&vertices)[4]);
    int Add(const SpriteRect& sprite);
    void Flush();
    // Drops the material and all waiting quads, at the start of a frame.
    void Restart();

private:
    void Draw();

    DrawContext& context_;
    const ShaderLibrary& shaders_;
    std::vector<SpriteVertex> vertices_;
    Material* material_ = nullptr;
};
