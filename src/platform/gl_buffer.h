#pragma once

#include <cstddef>
#include <cstdint>

namespace platform
{
// Numbers every object of the device anew. OpenGL's own names and addresses come
// back after a deletion, and a cache that compared them would miss the change.
uint64_t NextSerial();

// Memory of the graphics card for vertices, indices or constants.
class GlBuffer
{
public:
    enum class Use
    {
        Static,
        Stream, // written anew all the time
    };
    enum class MapMode
    {
        Write,   // the rest keeps its contents
        Append,  // no draw has used the range yet
        Discard, // drops the old contents; the driver allocates fresh memory if a draw still reads them
    };

    GlBuffer(int size, Use use);
    ~GlBuffer();
    GlBuffer(const GlBuffer&) = delete;
    GlBuffer& operator=(const GlBuffer&) = delete;

    // Null when the range cannot be had.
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
