#pragma once

#include <cstdint>
#include <vector>

namespace platform
{
class GlTexture;

struct ClearValues
{
    bool colour = false;
    bool depth = false;
    bool stencil = false;
    uint32_t argb = 0;
    float depthValue = 1.0f;
};

// What is drawn into: a picture and perhaps its depth surface.
class GlFrameBuffer
{
public:
    GlFrameBuffer(const GlTexture& colour, int face, const GlTexture* depth);
    ~GlFrameBuffer();
    GlFrameBuffer(const GlFrameBuffer&) = delete;
    GlFrameBuffer& operator=(const GlFrameBuffer&) = delete;

    void Bind() const;
    // The whole picture into the whole other one. Pictures with several samples are
    // first copied into one of the same size.
    void CopyTo(const GlFrameBuffer& target, bool smooth) const;
    // Into the window, whose first row is the bottom one. A picture of another size fills a
    // rectangle of the shape `aspect` (width / height) in the middle, and the rest is black.
    void CopyToWindow(int windowWidth, int windowHeight, float aspect) const;
    // Rows of ARGB words, the top row first.
    std::vector<uint32_t> Read(int x, int y, int width, int height) const;

private:
    unsigned name_ = 0;
    int width_;
    int height_;
};
} // namespace platform
