#pragma once

#include "render/resources.h"

#include <cstddef>
#include <cstdint>

// What vertex and index buffers have in common: memory of the device that is
// written by locking a range, or by appending when it is a dynamic one.
class DeviceBuffer
{
public:
    virtual ~DeviceBuffer() = default;

    // Room for so many bytes behind what was written before; wraps when the buffer is
    // full. Null when it cannot be had: the caller skips that draw.
    virtual std::byte* AppendLock(int bytes) = 0;
    // Offset 0 and bytes 0 lock everything.
    virtual std::byte* LockRange(int offset, int bytes, uint32_t flags = 0) = 0;
    virtual bool Unlock() = 0;

    int position = 0;       // of the next write, in bytes
    int elementNumber = 0;  // the same in vertices or indices: read it before Unlock to draw what was written
    int bytesLeft = 0;
    int elementsLeft = 0;
    int size = 0;           // in bytes
    int count = 0;          // in vertices or indices
    bool contentsLost = true;
};

class VertexBuffer : public DeviceBuffer
{
public:
    uint32_t format = 0; // informative only
    int stride = 0;
};

class IndexBuffer : public DeviceBuffer // 16-bit indices
{
};
