#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <string>
#include <type_traits>
#include <vector>

using Bytes = std::vector<std::byte>;
using ByteView = std::span<const std::byte>;

// Reads a binary file's bytes in order: little-endian, and never past the end. If data is missing, it ends
// the program with the file, the position, what was expected and what was found.
class ByteReader
{
public:
    ByteReader(ByteView bytes, std::string file) : bytes_(bytes), file_(std::move(file)) {}

    template <typename T> T Read(const char* what)
    {
        static_assert(std::is_trivially_copyable_v<T>);
        T value;
        std::memcpy(&value, Take(sizeof(T), what).data(), sizeof(T));
        return value;
    }

    // Reads a count, and refuses it if that many elements cannot fit into the remaining bytes.
    size_t ReadCount(size_t elementSize, const char* what);

    template <typename T> std::vector<T> ReadArray(size_t count, const char* what)
    {
        static_assert(std::is_trivially_copyable_v<T>);
        CheckCount(count, sizeof(T), what);
        std::vector<T> values(count);
        const ByteView source = Take(count * sizeof(T), what);
        if (count != 0)
            std::memcpy(values.data(), source.data(), source.size());
        return values;
    }

    ByteView Take(size_t size, const char* what);
    // Reads up to the terminating zero, which is not included.
    std::string ReadText(const char* what);
    void Seek(size_t position, const char* what);

    size_t Position() const { return position_; }
    size_t Size() const { return bytes_.size(); }
    size_t Left() const { return bytes_.size() - position_; }
    const std::string& File() const { return file_; }

    // Ends the program with "<file>: <the formatted text>" and the current position.
    [[noreturn]] void Refuse(const char* format, ...) const __attribute__((format(printf, 2, 3)));

private:
    void CheckCount(size_t count, size_t elementSize, const char* what) const;

    ByteView bytes_;
    std::string file_;
    size_t position_ = 0;
};
