#pragma once

#include <cstdint>
#include <memory>

// Shared handles for what the device creates. The last one frees the object, even after the device is closed.
class Texture;
class VertexBuffer;
class IndexBuffer;
using TextureRef = std::shared_ptr<Texture>;
using VertexBufferRef = std::shared_ptr<VertexBuffer>;
using IndexBufferRef = std::shared_ptr<IndexBuffer>;

// How a resource will be used.
enum ResourceUsage : uint32_t
{
    USAGE_RENDER_TARGET = 0x1,
    USAGE_WRITE_ONLY = 0x8,
    USAGE_DYNAMIC = 0x200, // rewritten all the time
};

// What happens to its contents when the device is reset.
enum ResourcePool
{
    POOL_DEFAULT = 0, // lost
    POOL_MANAGED = 1, // kept
    POOL_SYSTEM = 2,  // no device memory; only for `Texture::UpdateFrom`
};
