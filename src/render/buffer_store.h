#pragma once

#include "render/buffers.h"

#include <memory>
#include <vector>

// All buffers of the open device, including the shared ones for geometry that changes every frame.
class BufferStore
{
public:
    // Quads in the shared index buffer, for drawing any number up to this.
    static constexpr int kQuads = 4096;

    VertexBufferRef CreateVertexBuffer(uint32_t format, int stride, int count, uint32_t usage, int pool);
    IndexBufferRef CreateIndexBuffer(int count, uint32_t usage, int pool);

    void CreateShared();
    const VertexBufferRef& DynamicVertices(uint32_t format, int stride);
    const IndexBufferRef& DynamicIndices() const { return dynamicIndices_; }
    const IndexBufferRef& QuadIndices() const { return quadIndices_; }

    int BytesOnDevice() const;
    // Call after each frame.
    void RestartDynamic();
    // What a device reset frees, and then recreates empty.
    void ReleaseDefaultPool();
    void RecreateDefaultPool();
    // The buffers stay with their owners, but without memory.
    void ReleaseAll();

private:
    template <typename Visit> void ForEach(Visit visit) const;

    std::vector<std::weak_ptr<DeviceBuffer>> all_;
    VertexBufferRef dynamicVertices_;
    IndexBufferRef dynamicIndices_;
    IndexBufferRef quadIndices_;
};
