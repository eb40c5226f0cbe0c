#pragma once

#include <algorithm>
#include <array>
#include <cstddef>

namespace KCORE
{
enum SeekOrigin
{
    SEEK_RELATIVE = 0,
    SEEK_ABSOLUTE = 1,
    SEEK_FROM_END = 2, // counts backwards from the end
};

// The source of a File: a file on disk or an entry of an archive. Small reads go through a buffer; large ones
// go straight into the caller's memory.
class Stream
{
public:
    Stream(const Stream&) = delete;
    Stream& operator=(const Stream&) = delete;
    virtual ~Stream() = default;

    // Returns the number of bytes read, which is less than requested at the end.
    size_t Read(void* destination, size_t size)
    {
        if (size > static_cast<size_t>(end_ - next_))
            return ReadBeyondBuffer(static_cast<std::byte*>(destination), size);
        std::copy_n(next_, size, static_cast<std::byte*>(destination));
        next_ += size;
        return size;
    }

    // Returns the number of bytes written, which is less than requested if the disk is full.
    virtual size_t Write(const void* source, size_t size) = 0;
    // Returns the new position, but 0 if the offset is absolute.
    virtual int Seek(int offset, int origin) = 0;
    virtual void Flush() {}

    int Size() const { return size_; }
    int Tell() const { return position_ - static_cast<int>(end_ - next_); }
    bool AtEnd() const { return Tell() > 0 && Tell() >= Size(); }

    // Reads bytes as stored, in the background. The caller must keep the memory until they have arrived.
    // Offset and size 0 mean the whole file.
    virtual void Fetch(void* destination, int offset, int size) = 0;
    virtual bool IsCompressed() const { return false; } // then Fetch returns other bytes than Read
    virtual void CancelFetch() {}                       // No caller in the game.
    virtual bool IsFetchDone() { return true; }

protected:
    Stream() = default;

    // Returns the bytes at the position, which is where the last call or MoveTo ended: at most `size`, and 0
    // only at the end.
    virtual size_t ReadNext(std::byte* destination, size_t size, int position) = 0;

    // The target of a seek; `origin` is always one of the three.
    int SeekTarget(int offset, int origin) const;
    void MoveTo(int position);
    // The same after a write, when the buffer no longer matches the file.
    void ForgetBuffer(int position)
    {
        next_ = end_ = buffer_.data();
        position_ = position;
    }

    int size_ = 0;

private:
    size_t ReadBeyondBuffer(std::byte* destination, size_t size);
    size_t ReadNextAndAdvance(std::byte* destination, size_t size);

    std::array<std::byte, 16384> buffer_;
    const std::byte* next_ = buffer_.data(); // the first byte not yet read
    const std::byte* end_ = buffer_.data();
    int position_ = 0; // of the end of the buffer, within the file
};
} // namespace KCORE
