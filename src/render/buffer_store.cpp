#include "render/buffer_store.h"

namespace
{
constexpr int kDynamicIndices = 65536;
constexpr int kDynamicVertices = 32768; // of 32 bytes: 1 MB
constexpr uint32_t kPositionNormalTexture = 0x112;

void WriteQuads(IndexBuffer& buffer)
{
    auto* index = reinterpret_cast<uint16_t*>(buffer.LockRange(0, 0));
    if (!index)
        return;
    for (int quad = 0; quad < BufferStore::kQuads; ++quad)
        for (int corner : {0, 1, 2, 0, 2, 3})
            *index++ = static_cast<uint16_t>(quad * 4 + corner);
    buffer.Unlock();
}
} // namespace

template <typename Visit> void BufferStore::ForEach(Visit visit) const
{
    for (const auto& entry : all_)
        if (const auto buffer = entry.lock())
            visit(*buffer);
}

VertexBufferRef BufferStore::CreateVertexBuffer(uint32_t format, int stride, int count, uint32_t usage,
                                                int pool)
{
    auto buffer = std::make_shared<VertexBuffer>(format, stride, count, usage, pool);
    buffer->Create();
    std::erase_if(all_, [](const auto& entry) { return entry.expired(); });
    all_.push_back(buffer);
    return buffer;
}

IndexBufferRef BufferStore::CreateIndexBuffer(int count, uint32_t usage, int pool)
{
    auto buffer = std::make_shared<IndexBuffer>(count, usage, pool);
    buffer->Create();
    std::erase_if(all_, [](const auto& entry) { return entry.expired(); });
    all_.push_back(buffer);
    return buffer;
}

void BufferStore::CreateShared()
{
    constexpr uint32_t dynamic = USAGE_WRITE_ONLY | USAGE_DYNAMIC;
    if (!dynamicIndices_)
        dynamicIndices_ = CreateIndexBuffer(kDynamicIndices, dynamic, POOL_DEFAULT);
    if (!dynamicVertices_)
        dynamicVertices_ =
            CreateVertexBuffer(kPositionNormalTexture, 32, kDynamicVertices, dynamic, POOL_DEFAULT);
    if (!quadIndices_)
    {
        quadIndices_ = CreateIndexBuffer(kQuads * 6, USAGE_WRITE_ONLY, POOL_MANAGED);
        WriteQuads(*quadIndices_);
    }
}

const VertexBufferRef& BufferStore::DynamicVertices(uint32_t format, int stride)
{
    if (dynamicVertices_)
    {
        dynamicVertices_->format = format;
        dynamicVertices_->SetStride(stride);
    }
    return dynamicVertices_;
}

int BufferStore::BytesOnDevice() const
{
    int bytes = 0;
    ForEach([&](const DeviceBuffer& buffer) { bytes += buffer.Memory() ? buffer.size : 0; });
    return bytes;
}

void BufferStore::RestartDynamic()
{
    if (dynamicVertices_)
        dynamicVertices_->Restart();
    if (dynamicIndices_)
        dynamicIndices_->Restart();
}

void BufferStore::ReleaseDefaultPool()
{
    ForEach(
        [](DeviceBuffer& buffer)
        {
            if (buffer.pool == POOL_DEFAULT)
                buffer.Release();
        });
}

void BufferStore::RecreateDefaultPool()
{
    ForEach(
        [](DeviceBuffer& buffer)
        {
            if (buffer.pool == POOL_DEFAULT && !buffer.Memory())
                buffer.Create();
        });
}

void BufferStore::ReleaseAll()
{
    ForEach([](DeviceBuffer& buffer) { buffer.Release(); });
    all_.clear();
    dynamicVertices_.reset();
    dynamicIndices_.reset();
    quadIndices_.reset();
}
