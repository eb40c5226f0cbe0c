#include "core/byte_reader.h"

#include "core/fatal_error.h"
#include "core/format_text.h"

#include <algorithm>
#include <cstdarg>

size_t ByteReader::ReadCount(size_t elementSize, const char* what)
{
    const size_t count = Read<uint32_t>(what);
    CheckCount(count, elementSize, what);
    return count;
}

void ByteReader::CheckCount(size_t count, size_t elementSize, const char* what) const
{
    if (elementSize != 0 && count > Left() / elementSize)
        Refuse("expected %zu of %s, but only %zu bytes are left", count, what, Left());
}

ByteView ByteReader::Take(size_t size, const char* what)
{
    if (size > Left())
        Refuse("expected %zu bytes of %s, but only %zu are left", size, what, Left());
    const ByteView taken = bytes_.subspan(position_, size);
    position_ += size;
    return taken;
}

std::string ByteReader::ReadText(const char* what)
{
    const ByteView left = bytes_.subspan(position_);
    const auto end = std::find(left.begin(), left.end(), std::byte{0});
    if (end == left.end())
        Refuse("expected %s, but it has no end", what);
    const ByteView text = left.first(end - left.begin());
    position_ += text.size() + 1;
    return {reinterpret_cast<const char*>(text.data()), text.size()};
}

void ByteReader::Seek(size_t position, const char* what)
{
    if (position > bytes_.size())
        Refuse("expected %s at %zu, but the file ends at %zu", what, position, bytes_.size());
    position_ = position;
}

void ByteReader::Refuse(const char* format, ...) const
{
    va_list arguments;
    va_start(arguments, format);
    const std::string text = FormatTextV(format, arguments);
    va_end(arguments);
    FatalError("%s, at byte %zu: %s", file_.c_str(), position_, text.c_str());
}
