#include "writers/huffman_code.h"

#include <algorithm>
#include <memory>

struct HuffmanCode::Node
{
    size_t count = 0;
    uint8_t byte = 0;
    std::unique_ptr<Node> next, other; // null in leaves
};

HuffmanCode::HuffmanCode(ByteView sample, bool next) : next_(next)
{
    std::array<size_t, 256> counts = {};
    for (const std::byte byte : sample)
        ++counts[std::to_integer<uint8_t>(byte)];
    std::vector<Node> nodes;
    for (size_t byte = 0; byte < counts.size(); ++byte)
        if (counts[byte] != 0)
            nodes.push_back({counts[byte], static_cast<uint8_t>(byte), nullptr, nullptr});

    // Merges the two rarest nodes until a single one is left.
    while (nodes.size() > 1)
    {
        std::ranges::stable_sort(nodes, std::greater(), &Node::count);
        Node rarest = std::move(nodes.back());
        nodes.pop_back();
        Node& last = nodes.back();
        last = {rarest.count + last.count, 0, std::make_unique<Node>(std::move(last)),
                std::make_unique<Node>(std::move(rarest))};
    }
    std::vector<bool> code;
    if (!nodes.empty())
        Flatten(nodes.front(), code);
}

void HuffmanCode::Flatten(const Node& node, std::vector<bool>& code)
{
    const size_t place = tree_.size();
    tree_.push_back(static_cast<int16_t>(0xFF00 | node.byte));
    if (!node.next)
    {
        codes_[node.byte] = code;
        return;
    }
    code.push_back(next_);
    Flatten(*node.next, code);
    tree_[place] = static_cast<int16_t>(tree_.size());
    code.back() = !next_;
    Flatten(*node.other, code);
    code.pop_back();
}

void HuffmanCode::Encode(ByteView bytes, std::vector<bool>& bits) const
{
    for (const std::byte byte : bytes)
    {
        const std::vector<bool>& code = codes_[std::to_integer<uint8_t>(byte)];
        bits.insert(bits.end(), code.begin(), code.end());
    }
}

Bytes PackBits(const std::vector<bool>& bits)
{
    Bytes bytes((bits.size() + 7) / 8);
    for (size_t i = 0; i < bits.size(); ++i)
        if (bits[i])
            bytes[i / 8] |= std::byte{1} << i % 8;
    return bytes;
}
