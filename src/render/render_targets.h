#pragma once

#include "platform/gl_texture.h"
#include "render/transforms.h"

#include <memory>

class DrawContext;
class Texture;

// What is drawn into: the back buffer, which is a picture of the device's own, or a
// texture. The back buffer has the size of the display mode whatever the window has,
// and stays readable.
class RenderTargets
{
public:
    void Open(int width, int height, int samples);
    void Close();

    void Push(const Viewport& viewport);
    // Gives the viewport that was saved; nothing when nothing was.
    bool Pop(DrawContext& context, Viewport& viewport);
    void Set(DrawContext& context, Texture& texture, Texture* depth, int cubeFace, bool keepDepth);

    bool HasDepth() const { return current_.depth != nullptr; }
    void Bind() const;

    // The back buffer with one sample for each pixel.
    const platform::GlFrameBuffer& Picture();

private:
    struct Target
    {
        platform::GlTexture* colour = nullptr;
        int face = 0;
        const platform::GlTexture* depth = nullptr;
    };

    std::unique_ptr<platform::GlTexture> colour_, depth_, resolved_;
    Target current_;
    Target saved_;
    Viewport savedViewport_;
};
