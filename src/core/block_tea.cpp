#include "core/block_tea.h"

void DecipherBlockTea(std::span<uint32_t> words, const BlockTeaKey& key)
{
    constexpr uint32_t kDelta = 0x9E3779B9;
    const size_t n = words.size();
    if (n < 2)
        return;
    for (uint32_t sum = static_cast<uint32_t>(6 + 52 / n) * kDelta; sum != 0; sum -= kDelta)
        for (size_t p = n; p-- > 0;)
        {
            const uint32_t z = words[p == 0 ? n - 1 : p - 1];
            words[p] -= (((z << 4) ^ (z >> 5)) + z) ^ (key[(p & 3) ^ (sum >> 2 & 3)] + sum);
        }
}
