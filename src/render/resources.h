#pragma once

#include <cstdint>
#include <memory>

// Shared handles of what the device makes. The last one to let go frees it, also
// after the device has closed.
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
    USAGE_DYNAMIC = 0x200, // written anew all the time
};

// Who keeps its contents.
enum ResourcePool
{
    POOL_DEFAULT = 0, // the device: they are gone when it is reset
    POOL_MANAGED = 1, // they survive
    POOL_SYSTEM = 2,  // plain memory that only `Texture::UpdateFrom` reads
};
