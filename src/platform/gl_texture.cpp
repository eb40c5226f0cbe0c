#include "platform/gl_texture.h"

#include "platform/gl_frame_buffer.h"

#include <epoxy/gl.h>

#include <algorithm>

namespace platform
{
namespace
{
struct StorageFormat
{
    GLenum internal;
    GLenum format; // 0: compressed blocks, copied as they are
    GLenum type;
    int bytes; // per pixel or block
};

const StorageFormat kFormats[] = {
    {GL_RGBA8, GL_BGRA, GL_UNSIGNED_BYTE, 4},
    {GL_RGBA8, GL_BGRA, GL_UNSIGNED_BYTE, 4},
    {GL_RGB565, GL_RGB, GL_UNSIGNED_SHORT_5_6_5, 2},
    {GL_RGB5_A1, GL_BGRA, GL_UNSIGNED_SHORT_1_5_5_5_REV, 2},
    {GL_RGB5_A1, GL_BGRA, GL_UNSIGNED_SHORT_1_5_5_5_REV, 2},
    {GL_RGBA4, GL_BGRA, GL_UNSIGNED_SHORT_4_4_4_4_REV, 2},
    {GL_R8, GL_RED, GL_UNSIGNED_BYTE, 1},
    {GL_COMPRESSED_RGBA_S3TC_DXT1_EXT, 0, 0, 8},
    {GL_COMPRESSED_RGBA_S3TC_DXT3_EXT, 0, 0, 16},
    {GL_COMPRESSED_RGBA_S3TC_DXT5_EXT, 0, 0, 16},
    {GL_DEPTH24_STENCIL8, GL_DEPTH_STENCIL, GL_UNSIGNED_INT_24_8, 4},
    {GL_RGBA, GL_BGRA, GL_UNSIGNED_BYTE, 4},
};

const StorageFormat& FormatOf(const TextureShape& shape)
{
    return kFormats[static_cast<int>(shape.storage)];
}

GLenum TargetOf(const TextureShape& shape)
{
    if (shape.cube)
        return GL_TEXTURE_CUBE_MAP;
    return shape.samples > 1 ? GL_TEXTURE_2D_MULTISAMPLE : GL_TEXTURE_2D;
}

void SetChannels(unsigned name, TextureStorage storage)
{
    const GLint opaque[] = {GL_RED, GL_GREEN, GL_BLUE, GL_ONE};
    const GLint alphaOnly[] = {GL_ZERO, GL_ZERO, GL_ZERO, GL_RED};
    if (storage == TextureStorage::Xrgb8888 || storage == TextureStorage::Xrgb1555)
        glTextureParameteriv(name, GL_TEXTURE_SWIZZLE_RGBA, opaque);
    else if (storage == TextureStorage::Alpha8)
        glTextureParameteriv(name, GL_TEXTURE_SWIZZLE_RGBA, alphaOnly);
}

// Only for this format, and only in this old call, drivers keep the byte order of the pixels they are given.
void AllocateLikeWindow(unsigned name, const TextureShape& shape)
{
    const StorageFormat& format = FormatOf(shape);
    GLint bound = 0;
    glGetIntegerv(GL_TEXTURE_BINDING_2D, &bound);
    glBindTexture(GL_TEXTURE_2D, name);
    glTexImage2D(GL_TEXTURE_2D, 0, format.internal, shape.width, shape.height, 0, format.format, format.type,
                 nullptr);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 0);
    glBindTexture(GL_TEXTURE_2D, bound);
}

void WriteBlocks(unsigned name, const TextureShape& shape, int face, int level, const TextureArea& area,
                 const void* pixels, int pitch)
{
    const StorageFormat& format = FormatOf(shape);
    const int rowBytes = (area.width + 3) / 4 * format.bytes;
    const int rows = (area.height + 3) / 4;
    std::vector<std::byte> packed;
    if (pitch != rowBytes)
    {
        const auto* source = static_cast<const std::byte*>(pixels);
        for (int row = 0; row < rows; ++row)
            packed.insert(packed.end(), source + row * pitch, source + row * pitch + rowBytes);
        pixels = packed.data();
    }
    if (shape.cube)
        glCompressedTextureSubImage3D(name, level, area.x, area.y, face, area.width, area.height, 1,
                                      format.internal, rowBytes * rows, pixels);
    else
        glCompressedTextureSubImage2D(name, level, area.x, area.y, area.width, area.height, format.internal,
                                      rowBytes * rows, pixels);
}
} // namespace

GlTexture::GlTexture(const TextureShape& shape) : shape_(shape)
{
    while (glGetError() != GL_NO_ERROR)
    {
        // Drops errors of earlier calls.
    }
    const GLenum internal = FormatOf(shape).internal;
    glCreateTextures(TargetOf(shape), 1, &name_);
    if (shape.samples > 1)
    {
        glTextureStorage2DMultisample(name_, shape.samples, internal, shape.width, shape.height, GL_TRUE);
    }
    else if (shape.storage == TextureStorage::Window)
    {
        AllocateLikeWindow(name_, shape);
    }
    else
    {
        glTextureStorage2D(name_, shape.levels, internal, shape.width, shape.height);
        SetChannels(name_, shape.storage);
    }
    works_ = glGetError() == GL_NO_ERROR;
}

GlTexture::~GlTexture()
{
    glDeleteTextures(1, &name_);
}

void GlTexture::Write(int face, int level, const TextureArea& area, const void* pixels, int pitch)
{
    const StorageFormat& format = FormatOf(shape_);
    if (format.format == 0)
    {
        WriteBlocks(name_, shape_, face, level, area, pixels, pitch);
        return;
    }
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glPixelStorei(GL_UNPACK_ROW_LENGTH, pitch / format.bytes);
    if (shape_.cube)
        glTextureSubImage3D(name_, level, area.x, area.y, face, area.width, area.height, 1, format.format,
                            format.type, pixels);
    else
        glTextureSubImage2D(name_, level, area.x, area.y, area.width, area.height, format.format, format.type,
                            pixels);
}

void GlTexture::MakeLowerLevels()
{
    glGenerateTextureMipmap(name_);
}

void GlTexture::Clear()
{
    const StorageFormat& format = FormatOf(shape_);
    glClearTexImage(name_, 0, format.format, format.type, nullptr);
}

void GlTexture::CopyLevelsFrom(const GlTexture& source)
{
    const int levels = std::min(shape_.levels, source.shape_.levels);
    for (int level = 0; level < levels; ++level)
        glCopyImageSubData(source.name_, TargetOf(source.shape_), level, 0, 0, 0, name_, TargetOf(shape_),
                           level, 0, 0, 0, std::max(1, shape_.width >> level),
                           std::max(1, shape_.height >> level), shape_.cube ? 6 : 1);
}

GlFrameBuffer& GlTexture::FrameBuffer(int face, const GlTexture* depth)
{
    const uint64_t depthSerial = depth ? depth->Serial() : 0;
    for (const Target& target : targets_)
        if (target.face == face && target.depthSerial == depthSerial)
            return *target.frameBuffer;
    targets_.push_back({face, depthSerial, std::make_unique<GlFrameBuffer>(*this, face, depth)});
    return *targets_.back().frameBuffer;
}
} // namespace platform
