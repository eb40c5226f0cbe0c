#pragma once

#include <cstdint>
#include <span>

// Sorts the values by their keys. The sort is stable, and leaves the keys unchanged. Values are indices or
// serial numbers, never pointers.
void RadixSortByUInt(std::span<const uint32_t> keys, std::span<uint32_t> values, bool descending = false);
void RadixSortByFloat(std::span<const float> keys, std::span<uint32_t> values, bool descending = false);
