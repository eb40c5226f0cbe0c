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

// What vertex and index buffers have in common: memory of the device that is
// written by locking a range, or by appending when it is a dynamic one. Before
// `Create` the bytes lie in plain memory, which is enough for a device that only
// counts.
class DeviceBuffer
{
public:
    ~DeviceBuffer();
    DeviceBuffer(const DeviceBuffer&) = delete;
    DeviceBuffer& operator=(const DeviceBuffer&) = delete;

    // Room for so many bytes behind what was written before; wraps when the buffer is
    // full. Null when it cannot be had: the caller skips that draw.
    std::byte* AppendLock(int bytes);
    // Offset 0 and bytes 0 lock everything.
    std::byte* LockRange(int offset, int bytes);
    bool Unlock();
    // Replaces these bytes. Unlike a lock it never waits for the pictures that still read them: cars are
    // dented in the middle of a race.
    bool Write(int offset, const void* data, int bytes);

    // Starts again at the front, as after every shown frame.
    void Restart();
    // Memory of the device that is open.
    void Create();
    // Gives it back; locks then yield null until the next `Create`.
    void Release();

    const platform::GlBuffer* Memory() const { return memory_.get(); } // null without `Create`

    const uint32_t serialNumber; // of all buffers that were ever made: the render queue sorts by it

    int position = 0;      // of the next write, in bytes
    int elementNumber = 0; // the same in vertices or indices: read it before Unlock to draw what was written
    int bytesLeft = 0;
    int elementsLeft = 0;
    int size = 0;  // in bytes
    int count = 0; // in vertices or indices
    uint32_t usage = 0;
    int pool = POOL_MANAGED;
    bool contentsLost = true; // nothing was written since the memory was made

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

    // Dynamic buffers serve vertices of any size in turn.
    void SetStride(int stride);
    int Stride() const { return elementSize_; }

    uint32_t format; // informative only
};

class IndexBuffer : public DeviceBuffer // 16-bit indices
{
public:
    IndexBuffer(int count, uint32_t usage, int pool) : DeviceBuffer(sizeof(uint16_t), count, usage, pool) {}
};
