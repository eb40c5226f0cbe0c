#pragma once

#include "core/byte_reader.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

// A Huffman code for bytes, with its tree in the game's format: a leaf is negative and has its byte in the
// low half; an inner node holds the index of one branch, and the other branch follows it.
class HuffmanCode
{
public:
    // `sample` is everything that will be encoded. `next` is the bit that leads to the branch that follows
    // its node: archives and visibility sets differ in this.
    HuffmanCode(ByteView sample, bool next);

    std::span<const int16_t> Tree() const { return tree_; }
    void Encode(ByteView bytes, std::vector<bool>& bits) const; // appends to `bits`

private:
    struct Node;
    void Flatten(const Node& node, std::vector<bool>& code);

    const bool next_;
    std::vector<int16_t> tree_;
    std::array<std::vector<bool>, 256> codes_;
};

// Eight bits per byte, starting with the lowest.
Bytes PackBits(const std::vector<bool>& bits);
