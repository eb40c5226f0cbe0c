#include "core/radix_sort.h"

#include <array>
#include <bit>
#include <utility>
#include <vector>

namespace
{
struct Entry
{
    uint32_t key;
    uint32_t value;
};

// Kept between calls: the render queue sorts several times a frame.
std::vector<Entry>& Scratch(int which)
{
    static std::vector<Entry> scratch[2];
    return scratch[which];
}

template <typename Key, typename ToSortable>
void RadixSort(std::span<const Key> keys, std::span<uint32_t> values, ToSortable toSortable)
{
    const size_t count = values.size();
    std::vector<Entry>&from = Scratch(0), &to = Scratch(1);
    if (from.size() < count)
    {
        from.resize(count);
        to.resize(count);
    }

    std::array<std::array<uint32_t, 256>, 4> histograms{};
    for (size_t i = 0; i < count; ++i)
    {
        const uint32_t key = toSortable(keys[i]);
        from[i] = {key, values[i]};
        for (int digit = 0; digit < 4; ++digit)
            ++histograms[digit][key >> (8 * digit) & 255];
    }

    Entry *source = from.data(), *target = to.data();
    for (int digit = 0; digit < 4 && count > 0; ++digit)
    {
        std::array<uint32_t, 256>& offsets = histograms[digit];
        // If all keys share this digit, a pass would not change the order.
        if (offsets[source[0].key >> (8 * digit) & 255] == count)
            continue;
        uint32_t offset = 0;
        for (uint32_t& entry : offsets)
            offset += std::exchange(entry, offset);
        for (size_t i = 0; i < count; ++i)
            target[offsets[source[i].key >> (8 * digit) & 255]++] = source[i];
        std::swap(source, target);
    }
    for (size_t i = 0; i < count; ++i)
        values[i] = source[i].value;
}
} // namespace

void RadixSortByUInt(std::span<const uint32_t> keys, std::span<uint32_t> values, bool descending)
{
    const uint32_t flip = descending ? ~0u : 0u;
    RadixSort(keys, values, [flip](uint32_t key) { return key ^ flip; });
}

void RadixSortByFloat(std::span<const float> keys, std::span<uint32_t> values, bool descending)
{
    // The bits of floats sort like unsigned integers once the sign bit is flipped, and for negative numbers
    // all other bits as well.
    const uint32_t flip = descending ? ~0u : 0u;
    RadixSort(keys, values,
              [flip](float key)
              {
                  const uint32_t bits = std::bit_cast<uint32_t>(key);
                  return bits ^ (bits >> 31 ? 0xFFFFFFFFu : 0x80000000u) ^ flip;
              });
}
