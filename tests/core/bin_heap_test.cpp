/*
 * Puts a BinHeap of 1 MB under random load and judges it from outside, by what its blocks contain.
 * Each block is filled with one value, which is checked before the block is resized or freed and
 * again after a resize. LargestPiece measures the free space before and after, which shows whether
 * freed neighbours were merged.
 */
#include "core/bin_heap.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <random>
#include <vector>

namespace
{
constexpr uint32_t kArena = 1 << 20;

// The largest block that the heap can allocate now.
size_t LargestPiece(BinHeap& heap)
{
    // Binary search: low fits (or is 0), high is taken not to. Each trial is freed at once, so the
    // next one meets the same heap; a failed trial hands null to Free, which has to accept it.
    size_t low = 0, high = kArena;
    while (low + 1 < high)
    {
        const size_t middle = (low + high) / 2;
        void* memory = heap.Alloc(middle);
        (memory ? low : high) = middle;
        heap.Free(memory);
    }
    return low;
}

struct Piece
{
    std::byte* memory;
    size_t size;
    std::byte mark;

    bool IsWhole() const
    {
        return std::all_of(memory, memory + size, [this](std::byte b) { return b == mark; });
    }
};

// Small and large blocks are allocated, resized and freed in random order. None may touch another, and in the
// end all of it is a single free block again.
TEST(BinHeap, KeepsBlocksIntactAndMergesFreeOnes)
{
    BinHeap heap(kArena);
    const size_t all = LargestPiece(heap);
    EXPECT_GT(all, kArena - 2048);

    std::mt19937 random(7);
    const auto size = [&] { return random() % 8 == 0 ? random() % 20000 : random() % 300; };
    std::vector<Piece> pieces;
    size_t refused = 0;
    for (int step = 0; step < 100000; ++step)
    {
        const bool add = pieces.empty() || random() % 2 == 0;
        Piece piece = add ? Piece{} : pieces[random() % pieces.size()];
        if (!add)
        {
            ASSERT_TRUE(piece.IsWhole()) << "step " << step;
            // Removed before Realloc, which may free or move the block; what survives is put back
            // below.
            std::erase_if(pieces, [&](const Piece& other) { return other.memory == piece.memory; });
        }
        // Half of the steps add a block and about a quarter free one, so the heap fills up until
        // it refuses. The + 1 keeps a drawn size of 0 from meaning a free.
        const size_t newSize = add || random() % 2 == 0 ? size() + 1 : 0;
        auto* memory = static_cast<std::byte*>(heap.Realloc(piece.memory, newSize));
        if (newSize != 0 && !memory)
        {
            ++refused;
            if (piece.memory)
                pieces.push_back(piece); // unchanged
            continue;
        }
        if (newSize == 0)
            continue;
        ASSERT_EQ(reinterpret_cast<uintptr_t>(memory) % 8, 0u);
        const size_t kept = std::min(piece.size, newSize);
        ASSERT_TRUE((Piece{memory, kept, piece.mark}.IsWhole())) << "step " << step;
        std::memset(memory, step, newSize);
        pieces.push_back({memory, newSize, static_cast<std::byte>(step)});
    }
    EXPECT_GT(refused, 0u) << "the heap was never full";
    for (const Piece& piece : pieces)
        heap.Free(piece.memory);
    EXPECT_EQ(LargestPiece(heap), all);
}

TEST(BinHeap, RefusesOversizedRequests)
{
    BinHeap heap(kArena);
    // SIZE_MAX and SIZE_MAX - 3 would wrap to small sizes if a header or rounding were added, and
    // 1 << 32 would become 0 in 32 bits.
    for (size_t size : {size_t{kArena}, size_t{kArena} - 8, SIZE_MAX, SIZE_MAX - 3, size_t{1} << 32})
        EXPECT_EQ(heap.Alloc(size), nullptr) << size;
    void* memory = heap.Alloc(100);
    EXPECT_EQ(heap.Realloc(memory, size_t{1} << 32), nullptr);
    EXPECT_NE(heap.Realloc(memory, 200), nullptr);
    heap.Reset();
    EXPECT_EQ(heap.Alloc(100), memory);
}
} // namespace
