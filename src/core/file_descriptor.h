/*
 * Closes a file descriptor when its owner is destroyed; a move hands it on and leaves -1 or the
 * other's old value.
 */
#pragma once

#include <unistd.h>
#include <utility>

// Owns an open file descriptor.
class FileDescriptor
{
public:
    explicit FileDescriptor(int value = -1) : value_(value) {}
    FileDescriptor(FileDescriptor&& other) noexcept : value_(std::exchange(other.value_, -1)) {}
    // Swaps, so the old descriptor stays open until the other object is destroyed.
    FileDescriptor& operator=(FileDescriptor&& other) noexcept
    {
        std::swap(value_, other.value_);
        return *this;
    }
    ~FileDescriptor()
    {
        if (IsOpen())
            close(value_);
    }

    bool IsOpen() const { return value_ >= 0; }
    int Get() const { return value_; }

private:
    int value_;
};
