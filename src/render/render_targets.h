#pragma once

#include "platform/gl_texture.h"
#include "render/transforms.h"

#include <memory>

class DrawContext;
class Texture;

// The target of all drawing: a texture or the back buffer, which is a buffer of the device's own. It has the
// size of the display mode, whatever the window's, and can be read back.
class RenderTargets
{
public:
    void Open(int width, int height, int samples);
    void Close();

    void Push(const Viewport& viewport);
    // Returns the saved viewport, or false if nothing was saved.
    bool Pop(DrawContext& context, Viewport& viewport);
    void Set(DrawContext& context, Texture& texture, Texture* depth, int cubeFace, bool keepDepth);

    // Whether the next draws into the back buffer are antialiased. 2D draws must not be: their edges run
    // through pixel centres, so half of a pixel's samples would miss them. Disabling GL_MULTISAMPLE is not
    // enough, as many drivers ignore it. Each switch copies the frame unless `keepContents` is false; aim for
    // one a frame.
    void SetMultisampling(bool on, bool keepContents = true);

    bool HasDepth() const { return current_.depth != nullptr; }
    void Bind() const;

    // The back buffer with one sample per pixel. Switches multisampling off.
    platform::GlTexture& ResolvedFrame();

private:
    struct Target
    {
        platform::GlTexture* colour = nullptr;
        int face = 0;
        const platform::GlTexture* depth = nullptr;
    };

    // With antialiasing the back buffer is `colour_` while multisampling is on, and `resolved_` while it is
    // off.
    std::unique_ptr<platform::GlTexture> colour_, depth_, resolved_;
    Target current_;
    Target saved_;
    Viewport savedViewport_;
};
