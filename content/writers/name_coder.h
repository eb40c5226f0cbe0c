#pragma once

#include "core/byte_reader.h"

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

// A Huffman code for short texts, with its tree in the archives' format.
class NameCoder
{
public:
    explicit NameCoder(std::span<const std::string> texts);

    std::span<const int16_t> Tree() const { return tree_; }
    Bytes Encode(const std::string& text) const;

private:
    struct Node;
    void Flatten(const Node& node, std::vector<bool>& code);

    std::vector<int16_t> tree_;
    std::array<std::vector<bool>, 256> codes_;
};
