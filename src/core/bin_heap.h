#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>

// A heap within one block of memory, for the many small allocations of scripts. Free chunks wait in bins by
// size, and are merged with free neighbours at once.
class BinHeap
{
public:
    explicit BinHeap(uint32_t arenaSize);

    // Null if the block is full. Memory is aligned to 8 bytes.
    void* Alloc(size_t size);
    void Free(void* memory);
    // Keeps the contents. If it fails, the old memory is unchanged.
    void* Realloc(void* memory, size_t size);

    // Frees all memory at once.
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
    Chunk* top_ = nullptr;           // the unused end of the block, in no bin
    Chunk* lastRemainder_ = nullptr; // successive small requests are cut from the same chunk
};
