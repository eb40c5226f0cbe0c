#pragma once

#include "core/byte_reader.h"

#include <string_view>

// Writes binary files in little-endian order: the counterpart of ByteReader.
class ByteWriter
{
public:
    template <typename T> void Write(const T& value)
    {
        static_assert(std::is_trivially_copyable_v<T>);
        WriteBytes(std::as_bytes(std::span(&value, 1)));
    }
    template <typename T> void WriteArray(std::span<const T> values) { WriteBytes(std::as_bytes(values)); }
    void WriteBytes(ByteView bytes) { bytes_.insert(bytes_.end(), bytes.begin(), bytes.end()); }
    void WriteText(std::string_view text) { WriteBytes(std::as_bytes(std::span(text))); } // no terminator
    void PadTo(size_t multiple) { bytes_.resize((bytes_.size() + multiple - 1) / multiple * multiple); }

    // Fills in a placeholder for a size or offset that was not yet known.
    template <typename T> void Patch(size_t position, const T& value)
    {
        std::memcpy(&bytes_.at(position + sizeof(T) - 1) + 1 - sizeof(T), &value, sizeof(T));
    }

    size_t Size() const { return bytes_.size(); }
    Bytes Take() { return std::move(bytes_); }

private:
    Bytes bytes_;
};
