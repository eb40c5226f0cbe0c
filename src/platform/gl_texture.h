#pragma once

#include "platform/gl_buffer.h"

#include <memory>
#include <vector>

namespace platform
{
// How the card stores a texture's pixels. The name gives the bit order of the words written to it, highest
// first.
enum class TextureStorage
{
    Argb8888,
    Xrgb8888, // alpha reads as one
    Rgb565,
    Argb1555,
    Xrgb1555,
    Argb4444,
    Alpha8, // colour reads as black
    Dxt1,
    Dxt3,
    Dxt5,
    DepthStencil,
    Window, // as Argb8888, in the byte order of a window, which makes copies to it cheap; one level only
};

struct TextureShape
{
    TextureStorage storage = TextureStorage::Argb8888;
    int width = 1;
    int height = 1;
    int levels = 1;
    bool cube = false;
    int samples = 1; // more than one only for render targets, which are then resolved
};

struct TextureArea
{
    int x = 0, y = 0, width = 0, height = 0;
};

class GlFrameBuffer;

// A texture on the graphics card, read by shaders or drawn into.
class GlTexture
{
public:
    explicit GlTexture(const TextureShape& shape);
    ~GlTexture();
    GlTexture(const GlTexture&) = delete;
    GlTexture& operator=(const GlTexture&) = delete;

    // False if the driver could not allocate it.
    bool Works() const { return works_; }
    const TextureShape& Shape() const { return shape_; }

    // `pitch` is the size in bytes of a row of pixels or of 4 x 4 blocks.
    void Write(int face, int level, const TextureArea& area, const void* pixels, int pitch);
    void MakeLowerLevels();
    void Clear(); // level 0, to zero
    void CopyLevelsFrom(const GlTexture& source);

    // For drawing into level 0 of a face. Created once per depth texture.
    GlFrameBuffer& FrameBuffer(int face, const GlTexture* depth);

    unsigned Name() const { return name_; }
    uint64_t Serial() const { return serial_; }

private:
    struct Target
    {
        int face;
        uint64_t depthSerial;
        std::unique_ptr<GlFrameBuffer> frameBuffer;
    };

    unsigned name_ = 0;
    uint64_t serial_ = NextSerial();
    TextureShape shape_;
    bool works_ = false;
    std::vector<Target> targets_;
};
} // namespace platform
