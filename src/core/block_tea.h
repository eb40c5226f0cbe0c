#pragma once

#include <array>
#include <cstdint>
#include <span>

using BlockTeaKey = std::array<uint32_t, 4>;

// Undoes Wheeler's and Needham's Block TEA of 1997, which is not the XXTEA that
// replaced it a year later.
void DecipherBlockTea(std::span<uint32_t> words, const BlockTeaKey& key);
