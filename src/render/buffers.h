#pragma once

#include "render/resources.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

namespace platform
{
class GlBuffer;
}

// What vertex and index buffers have in common: device memory, written by locking a range or, in dynamic
// buffers, by appending. Before `Create` the bytes are in ordinary memory, which is enough for a device that
// only counts draws.
class DeviceBuffer
{
public:
    ~DeviceBuffer();
    DeviceBuffer(const DeviceBuffer&) = delete;
    DeviceBuffer& operator=(const DeviceBuffer&) = delete;

    // Locks this many bytes after those written before, or at the front if the rest is too small. Null on
    // failure: the caller then skips the draw.
    std::byte* AppendLock(int bytes);
    // Offset 0 with 0 bytes locks the whole buffer.
    std::byte* LockRange(int offset, int bytes);
    bool Unlock();
    // Overwrites a range. Unlike a lock, this never waits for frames that still read it: cars get dented in
    // the middle of a race.
    bool Write(int offset, const void* data, int bytes);

    // Appends from the front again, as after every frame.
    void Restart();
    // Allocates memory on the open device.
    void Create();
    // Frees the memory. Locks then return null until the next `Create`.
    void Release();

    const platform::GlBuffer* Memory() const { return memory_.get(); } // null before `Create`

    const uint32_t serialNumber; // unique among all buffers ever created; the render queue sorts by it

    int position = 0;      // of the next append, in bytes
    int elementNumber = 0; // the same in vertices or indices: read it before Unlock, as the start of the draw
    int bytesLeft = 0;
    int elementsLeft = 0;
    int size = 0;  // in bytes
    int count = 0; // in vertices or indices
    uint32_t usage = 0;
    int pool = POOL_MANAGED;
    bool contentsLost = true; // nothing has been written since the memory was allocated

protected:
    DeviceBuffer(int elementSize, int count, uint32_t usage, int pool);

    int elementSize_;

private:
    std::unique_ptr<platform::GlBuffer> memory_;
    std::vector<std::byte> plainMemory_;
    bool released_ = false;
    std::byte* locked_ = nullptr;
    int lastAppend_ = 0;
};

class VertexBuffer : public DeviceBuffer
{
public:
    VertexBuffer(uint32_t format, int stride, int count, uint32_t usage, int pool)
        : DeviceBuffer(stride, count, usage, pool), format(format)
    {
    }

    // A dynamic buffer is shared by vertices of different sizes.
    void SetStride(int stride);
    int Stride() const { return elementSize_; }

    uint32_t format; // for information only
};

class IndexBuffer : public DeviceBuffer // 16-bit indices
{
public:
    IndexBuffer(int count, uint32_t usage, int pool) : DeviceBuffer(sizeof(uint16_t), count, usage, pool) {}
};
