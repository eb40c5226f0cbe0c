#pragma once

#include <cstddef>
#include <cstdint>

namespace platform
{
// A new number for each device object. OpenGL reuses names and the heap reuses addresses, so a cache that
// compared those could miss a change.
uint64_t NextSerial();

// A buffer on the graphics card for vertices, indices or constants.
class GlBuffer
{
public:
    enum class Use
    {
        Static,
        Stream, // rewritten all the time
    };
    enum class MapMode
    {
        Write,   // leaves the rest of the buffer as it is
        Append,  // no draw has used the range yet
        Discard, // drops the old contents; the driver allocates fresh memory if a draw still reads them
    };

    GlBuffer(int size, Use use);
    ~GlBuffer();
    GlBuffer(const GlBuffer&) = delete;
    GlBuffer& operator=(const GlBuffer&) = delete;

    // Null if the range is invalid or the driver fails.
    std::byte* Map(int offset, int bytes, MapMode mode);
    bool Unmap();
    void Write(int offset, const void* data, int bytes);
    // Binds a range to the shaders' uniform block of this number. `offset` is a multiple of 256.
    void BindAsConstants(int block, int offset, int bytes) const;

    unsigned Name() const { return name_; }
    uint64_t Serial() const { return serial_; }

private:
    unsigned name_ = 0;
    uint64_t serial_ = NextSerial();
    int size_;
};
} // namespace platform
