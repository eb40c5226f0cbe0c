#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>

// A heap in one block of memory, made for the many small pieces of scripts. Free
// pieces wait in bins of their size; neighbours grow together at once.
class BinHeap
{
public:
    explicit BinHeap(uint32_t arenaSize);

    // Null when the block has no room. Memory is aligned to 8 bytes.
    void* Alloc(size_t size);
    void Free(void* memory);
    // Keeps the contents. On failure the old memory stays as it was.
    void* Realloc(void* memory, size_t size);

    // Takes all memory back at once.
    void Reset();

private:
    struct Chunk;

    Chunk* At(uint32_t offset) const;
    uint32_t OffsetOf(const Chunk* chunk) const;
    Chunk* Head(uint32_t bin) const;

    void LinkBefore(Chunk* place, Chunk* chunk);
    void Unlink(Chunk* chunk);
    void File(Chunk* chunk);

    Chunk* TakeWhole(Chunk* chunk);
    Chunk* TakeFront(Chunk* chunk, uint32_t size);
    Chunk* TakeUnsorted(uint32_t size);
    Chunk* TakeFromBins(uint32_t size);
    Chunk* TakeFromTop(uint32_t size);
    bool GrowInPlace(Chunk* chunk, uint32_t size);
    void Trim(Chunk* chunk, uint32_t size);

    uint32_t arenaSize_;
    std::unique_ptr<std::byte[]> arena_;
    uint64_t filledBins_ = 0;
    Chunk* top_ = nullptr;           // the rest of the block, in no bin
    Chunk* lastRemainder_ = nullptr; // small requests in a row are cut from one piece
};
