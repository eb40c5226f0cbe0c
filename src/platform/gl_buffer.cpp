#include "platform/gl_buffer.h"

#include <epoxy/gl.h>

namespace platform
{
uint64_t NextSerial()
{
    static uint64_t last = 0;
    return ++last;
}

GlBuffer::GlBuffer(int size, Use use) : size_(size)
{
    glCreateBuffers(1, &name_);
    glNamedBufferData(name_, size, nullptr, use == Use::Stream ? GL_STREAM_DRAW : GL_STATIC_DRAW);
}

GlBuffer::~GlBuffer()
{
    glDeleteBuffers(1, &name_);
}

std::byte* GlBuffer::Map(int offset, int bytes, MapMode mode)
{
    if (offset < 0 || bytes <= 0 || bytes > size_ - offset)
        return nullptr;
    GLbitfield access = GL_MAP_WRITE_BIT;
    if (mode == MapMode::Discard)
        access |= GL_MAP_INVALIDATE_BUFFER_BIT;
    else if (mode == MapMode::Append)
        access |= GL_MAP_UNSYNCHRONIZED_BIT;
    else
        access |= GL_MAP_READ_BIT;
    return static_cast<std::byte*>(glMapNamedBufferRange(name_, offset, bytes, access));
}

bool GlBuffer::Unmap()
{
    return glUnmapNamedBuffer(name_);
}

void GlBuffer::Write(int offset, const void* data, int bytes)
{
    glNamedBufferSubData(name_, offset, bytes, data);
}

void GlBuffer::BindAsConstants(int block, int offset, int bytes) const
{
    glBindBufferRange(GL_UNIFORM_BUFFER, block, name_, offset, bytes);
}
} // namespace platform
