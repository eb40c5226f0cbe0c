#pragma once

#include "render/buffers.h"

#include <memory>
#include <vector>

// Every buffer of the open device, and the shared ones that all passing geometry
// goes through.
class BufferStore
{
public:
    // A buffer with this many quads serves any number of them.
    static constexpr int kQuads = 4096;

    VertexBufferRef CreateVertexBuffer(uint32_t format, int stride, int count, uint32_t usage, int pool);
    IndexBufferRef CreateIndexBuffer(int count, uint32_t usage, int pool);

    void CreateShared();
    const VertexBufferRef& DynamicVertices(uint32_t format, int stride);
    const IndexBufferRef& DynamicIndices() const { return dynamicIndices_; }
    const IndexBufferRef& QuadIndices() const { return quadIndices_; }

    int BytesOnDevice() const;
    // For the next frame, after one was shown.
    void RestartDynamic();
    // What a reset of the device takes and gives back empty.
    void ReleaseDefaultPool();
    void RecreateDefaultPool();
    // The buffers stay with their owners, without memory.
    void ReleaseAll();

private:
    template <typename Visit> void ForEach(Visit visit) const;

    std::vector<std::weak_ptr<DeviceBuffer>> all_;
    VertexBufferRef dynamicVertices_;
    IndexBufferRef dynamicIndices_;
    IndexBufferRef quadIndices_;
};
