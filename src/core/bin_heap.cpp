#include "core/bin_heap.h"

#include <algorithm>
#include <bit>
#include <cstring>

// A chunk's memory starts after its size, and extends over the next chunk's `previousSize`, which is only
// valid while this chunk is free.
struct BinHeap::Chunk
{
    uint32_t previousSize;
    uint32_t sizeAndFlag;    // flag: the previous chunk is in use
    uint32_t next, previous; // offsets of neighbours in the bin's ring; only while free

    static constexpr uint32_t kPreviousInUse = 1;

    uint32_t Size() const { return sizeAndFlag & ~kPreviousInUse; }
    Chunk* Following(uint32_t size)
    {
        return reinterpret_cast<Chunk*>(reinterpret_cast<std::byte*>(this) + size);
    }
    Chunk* Following() { return Following(Size()); }
    Chunk* Before() { return reinterpret_cast<Chunk*>(reinterpret_cast<std::byte*>(this) - previousSize); }
    bool PreviousInUse() const { return sizeAndFlag & kPreviousInUse; }
    bool InUse() { return Following()->PreviousInUse(); }

    // Free chunks are always merged, so the previous one is in use.
    void SetFree(uint32_t size)
    {
        sizeAndFlag = size | kPreviousInUse;
        Following()->previousSize = size;
    }
};

namespace
{
constexpr uint32_t kHeader = 8;
constexpr uint32_t kSmallest = 16;
constexpr uint32_t kLarge = 256;
constexpr uint32_t kBins = 64;
constexpr uint32_t kUnsorted = 1; // chunks freed since the last search

uint32_t ChunkSizeFor(size_t size)
{
    return std::max<uint32_t>(kSmallest, (size + 4 + 7) & ~7u);
}

// One bin per small size, then four per power of two.
uint32_t BinOf(uint32_t size)
{
    if (size < kLarge)
        return size / 8;
    const uint32_t log = std::bit_width(size) - 1;
    return std::min(kLarge / 8 + 4 * (log - 8) + (size >> (log - 2) & 3), kBins - 1);
}
} // namespace

BinHeap::BinHeap(uint32_t arenaSize)
    : arenaSize_(arenaSize & ~7u), arena_(std::make_unique_for_overwrite<std::byte[]>(arenaSize_))
{
    Reset();
}

// The bin heads lie at the start of the block, so the rings need no special cases.
void BinHeap::Reset()
{
    for (uint32_t bin = 0; bin < kBins; ++bin)
        Head(bin)->next = Head(bin)->previous = OffsetOf(Head(bin));
    filledBins_ = 0;
    top_ = Head(kBins);
    top_->sizeAndFlag = (arenaSize_ - OffsetOf(top_)) | Chunk::kPreviousInUse;
    lastRemainder_ = nullptr;
}

BinHeap::Chunk* BinHeap::At(uint32_t offset) const
{
    return reinterpret_cast<Chunk*>(arena_.get() + offset);
}

uint32_t BinHeap::OffsetOf(const Chunk* chunk) const
{
    return static_cast<uint32_t>(reinterpret_cast<const std::byte*>(chunk) - arena_.get());
}

BinHeap::Chunk* BinHeap::Head(uint32_t bin) const
{
    return At(bin * sizeof(Chunk));
}

void BinHeap::LinkBefore(Chunk* place, Chunk* chunk)
{
    chunk->next = OffsetOf(place);
    chunk->previous = place->previous;
    At(chunk->previous)->next = place->previous = OffsetOf(chunk);
}

void BinHeap::Unlink(Chunk* chunk)
{
    At(chunk->previous)->next = chunk->next;
    At(chunk->next)->previous = chunk->previous;
    // If both neighbours are the same, that is the head of a bin that is now empty.
    if (chunk->previous == chunk->next)
        filledBins_ &= ~(uint64_t{1} << chunk->next / sizeof(Chunk));
}

// Puts a chunk into the bin for its size, with the largest first.
void BinHeap::File(Chunk* chunk)
{
    const uint32_t bin = BinOf(chunk->Size());
    Chunk* const head = Head(bin);
    Chunk* place = At(head->next);
    if (chunk->Size() >= kLarge)
        while (place != head && place->Size() > chunk->Size())
            place = At(place->next);
    LinkBefore(place, chunk);
    filledBins_ |= uint64_t{1} << bin;
}

void* BinHeap::Alloc(size_t size)
{
    if (size >= arenaSize_)
        return nullptr;
    const uint32_t chunkSize = ChunkSizeFor(size);
    Chunk* chunk = nullptr;
    if (chunkSize < kLarge && filledBins_ >> BinOf(chunkSize) & 1)
    {
        chunk = At(Head(BinOf(chunkSize))->previous);
        Unlink(chunk);
        TakeWhole(chunk);
    }
    if (!chunk)
        chunk = TakeUnsorted(chunkSize);
    if (!chunk)
        chunk = TakeFromBins(chunkSize);
    if (!chunk)
        chunk = TakeFromTop(chunkSize);
    return chunk ? reinterpret_cast<std::byte*>(chunk) + kHeader : nullptr;
}

BinHeap::Chunk* BinHeap::TakeWhole(Chunk* chunk)
{
    chunk->Following()->sizeAndFlag |= Chunk::kPreviousInUse;
    return chunk;
}

// Splits a chunk that is in no bin. The rest is kept for the next request.
BinHeap::Chunk* BinHeap::TakeFront(Chunk* chunk, uint32_t size)
{
    const uint32_t rest = chunk->Size() - size;
    if (rest < kSmallest)
        return TakeWhole(chunk);
    chunk->sizeAndFlag = size | Chunk::kPreviousInUse;
    Chunk* const remainder = chunk->Following();
    remainder->SetFree(rest);
    LinkBefore(Head(kUnsorted), remainder);
    if (size < kLarge)
        lastRemainder_ = remainder;
    return chunk;
}

// Sorts recently freed chunks into their bins until one fits exactly.
BinHeap::Chunk* BinHeap::TakeUnsorted(uint32_t size)
{
    Chunk* const head = Head(kUnsorted);
    while (head->previous != OffsetOf(head))
    {
        Chunk* const chunk = At(head->previous);
        const bool single = chunk->previous == OffsetOf(head);
        Unlink(chunk);
        if (size < kLarge && single && chunk == lastRemainder_ && chunk->Size() > size + kSmallest)
            return TakeFront(chunk, size);
        if (chunk->Size() == size)
            return TakeWhole(chunk);
        File(chunk);
    }
    return nullptr;
}

// The smallest chunk that is large enough.
BinHeap::Chunk* BinHeap::TakeFromBins(uint32_t size)
{
    const uint32_t bin = BinOf(size);
    Chunk* const head = Head(bin);
    Chunk* chunk = At(head->previous);
    while (chunk != head && chunk->Size() < size)
        chunk = At(chunk->previous);
    if (chunk == head)
    {
        const uint64_t larger = bin + 1 < kBins ? filledBins_ >> (bin + 1) : 0;
        if (larger == 0)
            return nullptr;
        chunk = At(Head(bin + 1 + std::countr_zero(larger))->previous);
    }
    Unlink(chunk);
    return TakeFront(chunk, size);
}

BinHeap::Chunk* BinHeap::TakeFromTop(uint32_t size)
{
    if (top_->Size() < size + kSmallest)
        return nullptr;
    const uint32_t rest = top_->Size() - size;
    Chunk* const chunk = top_;
    chunk->sizeAndFlag = size | Chunk::kPreviousInUse;
    top_ = chunk->Following();
    top_->sizeAndFlag = rest | Chunk::kPreviousInUse;
    return chunk;
}

void BinHeap::Free(void* memory)
{
    if (!memory)
        return;
    auto* chunk = reinterpret_cast<Chunk*>(static_cast<std::byte*>(memory) - kHeader);
    Chunk* const following = chunk->Following();
    uint32_t size = chunk->Size();
    if (!chunk->PreviousInUse())
    {
        chunk = chunk->Before();
        Unlink(chunk);
        size += chunk->Size();
    }
    if (following == top_)
    {
        top_ = chunk;
        top_->sizeAndFlag = (size + following->Size()) | Chunk::kPreviousInUse;
        return;
    }
    if (!following->InUse())
    {
        Unlink(following);
        size += following->Size();
    }
    else
        following->sizeAndFlag &= ~Chunk::kPreviousInUse;
    chunk->SetFree(size);
    LinkBefore(At(Head(kUnsorted)->next), chunk);
}

void* BinHeap::Realloc(void* memory, size_t size)
{
    if (size == 0)
    {
        Free(memory);
        return nullptr;
    }
    if (!memory)
        return Alloc(size);
    if (size >= arenaSize_)
        return nullptr;
    auto* const chunk = reinterpret_cast<Chunk*>(static_cast<std::byte*>(memory) - kHeader);
    const uint32_t chunkSize = ChunkSizeFor(size);
    if (chunk->Size() >= chunkSize || GrowInPlace(chunk, chunkSize))
    {
        Trim(chunk, chunkSize);
        return memory;
    }

    void* const moved = Alloc(size);
    if (moved)
    {
        std::memcpy(moved, memory, chunk->Size() - 4);
        Free(memory);
    }
    return moved;
}

// Takes over the free memory after the chunk, if that is enough.
bool BinHeap::GrowInPlace(Chunk* chunk, uint32_t size)
{
    Chunk* const following = chunk->Following();
    const uint32_t both = chunk->Size() + following->Size();
    const uint32_t flag = chunk->sizeAndFlag & Chunk::kPreviousInUse;
    if (following == top_)
    {
        if (both < size + kSmallest)
            return false;
        chunk->sizeAndFlag = size | flag;
        top_ = chunk->Following();
        top_->sizeAndFlag = (both - size) | Chunk::kPreviousInUse;
        return true;
    }
    if (both < size || following->InUse())
        return false;
    Unlink(following);
    chunk->sizeAndFlag = both | flag;
    TakeWhole(chunk);
    return true;
}

// Frees everything beyond the size.
void BinHeap::Trim(Chunk* chunk, uint32_t size)
{
    const uint32_t rest = chunk->Size() - size;
    if (rest < kSmallest)
        return;
    chunk->sizeAndFlag -= rest;
    Chunk* const excess = chunk->Following();
    excess->sizeAndFlag = rest | Chunk::kPreviousInUse;
    Free(reinterpret_cast<std::byte*>(excess) + kHeader);
}
