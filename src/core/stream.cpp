#include "core/stream.h"

namespace KCORE
{
size_t Stream::ReadBeyondBuffer(std::byte* destination, size_t size)
{
    size_t done = end_ - next_;
    std::copy(next_, end_, destination);
    next_ = end_ = buffer_.data();

    size_t count = 1;
    while (count != 0 && size - done >= buffer_.size())
    {
        count = ReadNextAndAdvance(destination + done, size - done);
        done += count;
    }
    while (count != 0 && done < size)
    {
        count = ReadNextAndAdvance(buffer_.data(), buffer_.size());
        const size_t taken = std::min(count, size - done);
        std::copy_n(buffer_.data(), taken, destination + done);
        next_ = buffer_.data() + taken;
        end_ = buffer_.data() + count;
        done += taken;
    }
    return done;
}

size_t Stream::ReadNextAndAdvance(std::byte* destination, size_t size)
{
    const size_t count = ReadNext(destination, size, position_);
    position_ += static_cast<int>(count);
    return count;
}

int Stream::SeekTarget(int offset, int origin) const
{
    const int start = origin == SEEK_RELATIVE ? Tell() : origin == SEEK_FROM_END ? size_ : 0;
    return std::max(0, origin == SEEK_FROM_END ? start - offset : start + offset);
}

void Stream::MoveTo(int position)
{
    const int back = position_ - position;
    if (back >= 0 && back <= end_ - buffer_.data())
        next_ = end_ - back;
    else
        ForgetBuffer(position);
}
} // namespace KCORE
