#include "render/kdx9_device.h"

#include "platform/gl_frame_buffer.h"
#include "render/image.h"
#include "render/texture_format.h"

// Buffers and textures. A device that is not open creates none.

int KDX9Device::GetBufferBytes() const
{
    return context_.buffers.BytesOnDevice();
}

VertexBufferRef KDX9Device::CreateVertexBuffer(uint32_t format, int stride, int count, uint32_t usage,
                                               int pool)
{
    return open ? context_.buffers.CreateVertexBuffer(format, stride, count, usage, pool) : nullptr;
}

IndexBufferRef KDX9Device::CreateIndexBuffer(int count, uint32_t usage, int pool)
{
    return open ? context_.buffers.CreateIndexBuffer(count, usage, pool) : nullptr;
}

const VertexBufferRef& KDX9Device::GetDynamicVB(uint32_t format, int stride)
{
    return context_.buffers.DynamicVertices(format, stride);
}

const IndexBufferRef& KDX9Device::GetDynamicIndexBuffer()
{
    return context_.buffers.DynamicIndices();
}

const IndexBufferRef& KDX9Device::GetQuadIndexBuffer()
{
    return context_.buffers.QuadIndices();
}

void KDX9Device::SetTextureQuality(int quality)
{
    textures_.SetQuality(quality);
}

TextureRef KDX9Device::CreateTexture(const std::string& name, uint32_t flags)
{
    return textures_.Create(name, flags);
}

TextureRef KDX9Device::LoadTexture(TextureRef into, const std::string& fileName, uint32_t flags)
{
    return open ? textures_.Load(std::move(into), fileName, flags) : nullptr;
}

TextureRef KDX9Device::CreateTextureFromMemory(TextureRef into, ByteView dds, uint32_t flags)
{
    return open ? textures_.CreateFromDds(std::move(into), dds, flags) : nullptr;
}

TextureRef KDX9Device::CreateTextureFromImage(TextureRef into, const Image& image, uint32_t flags)
{
    return open ? textures_.CreateFromImage(std::move(into), image, flags) : nullptr;
}

TextureRef KDX9Device::CreateCubeTexture(TextureRef into, int edge, int levels, int format)
{
    return open ? textures_.CreateCube(std::move(into), edge, levels, format) : nullptr;
}

TextureRef KDX9Device::CreateCustomTexture(TextureRef into, int width, int height, int levels, uint32_t usage,
                                           int format, int pool, uint32_t flags)
{
    return open ? textures_.CreateCustom(std::move(into), width, height, levels, usage, format, pool, flags)
                : nullptr;
}

TextureRef KDX9Device::CreateDepthTexture(TextureRef into, int width, int height, int format)
{
    return open ? textures_.CreateDepth(std::move(into), width, height, format) : nullptr;
}

TextureRef KDX9Device::CreateRenderTarget(TextureRef into, int width, int height, int levels, int format)
{
    constexpr uint32_t neverReduced = 2;
    return CreateCustomTexture(std::move(into), width, height, levels, USAGE_RENDER_TARGET, format,
                               POOL_DEFAULT,
                               neverReduced | TEXTURE_ONE_LEVEL | TEXTURE_32_BIT | TEXTURE_ANY_SIZE);
}

int KDX9Device::RenumberTexturesA()
{
    textures_.Renumber();
    return 0;
}

int KDX9Device::RenumberTexturesB()
{
    textures_.Renumber();
    return 0;
}

void KDX9Device::FitTextureSize(int& width, int& height, int mode, uint32_t flags) const
{
    textures_.FitSize(width, height, mode, flags);
}

int KDX9Device::ChooseFormat(int format, int /*kind*/, uint32_t usage, uint32_t flags) const
{
    return ChooseTextureFormat(format, usage, flags);
}

void KDX9Device::CopyBackBuffer(Texture& target)
{
    if (!open || !target.Memory())
        return;
    targets_.ResolvedFrame().FrameBuffer(0, nullptr).CopyTo(target.Memory()->FrameBuffer(0, nullptr));
    targets_.Bind();
}
