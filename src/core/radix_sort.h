#pragma once

#include <cstdint>
#include <span>

// Sort the values by the keys beside them; equal keys keep their order. The keys
// stay as they are. Values are indices or serial numbers, never pointers.
void RadixSortByUInt(std::span<const uint32_t> keys, std::span<uint32_t> values, bool descending = false);
void RadixSortByFloat(std::span<const float> keys, std::span<uint32_t> values, bool descending = false);
