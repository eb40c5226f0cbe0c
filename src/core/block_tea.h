#pragma once

#include <array>
#include <cstdint>
#include <span>

using BlockTeaKey = std::array<uint32_t, 4>;

// Reverses Wheeler and Needham's Block TEA of 1997. This is not XXTEA, which replaced it a year later.
void DecipherBlockTea(std::span<uint32_t> words, const BlockTeaKey& key);
