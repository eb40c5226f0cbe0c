#pragma once

#include "core/byte_reader.h"

#include <algorithm>
#include <atomic>

// Passes bytes from one thread to another without locks.
class ByteRing
{
public:
    // Not while the other thread uses it.
    void Reset(size_t capacity)
    {
        bytes_.resize(capacity);
        written_ = read_ = 0;
    }

    size_t Ready() const
    {
        return written_.load(std::memory_order_acquire) - read_.load(std::memory_order_acquire);
    }

    // Returns how many bytes fitted.
    size_t Write(ByteView source)
    {
        const size_t start = written_.load(std::memory_order_relaxed);
        const size_t count = std::min(source.size(), bytes_.size() - Ready());
        for (size_t done = 0; done < count;)
        {
            const size_t place = (start + done) % bytes_.size();
            const size_t run = std::min(count - done, bytes_.size() - place);
            std::copy_n(source.begin() + done, run, bytes_.begin() + place);
            done += run;
        }
        written_.store(start + count, std::memory_order_release);
        return count;
    }

    // Do not ask for more than Ready().
    void Read(std::span<std::byte> target)
    {
        const size_t start = read_.load(std::memory_order_relaxed);
        for (size_t done = 0; done < target.size();)
        {
            const size_t place = (start + done) % bytes_.size();
            const size_t run = std::min(target.size() - done, bytes_.size() - place);
            std::copy_n(bytes_.begin() + place, run, target.begin() + done);
            done += run;
        }
        read_.store(start + target.size(), std::memory_order_release);
    }

private:
    Bytes bytes_;
    std::atomic<size_t> written_ = 0;
    std::atomic<size_t> read_ = 0;
};
