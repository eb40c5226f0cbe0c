#include "writers/name_coder.h"

#include <algorithm>
#include <memory>

struct NameCoder::Node
{
    size_t count = 0;
    uint8_t character = 0;
    std::unique_ptr<Node> zero, one; // null in leaves, which are characters
};

NameCoder::NameCoder(std::span<const std::string> texts)
{
    std::array<size_t, 256> counts = {};
    for (const std::string& text : texts)
        for (const char c : text)
            ++counts[static_cast<uint8_t>(c)];
    std::vector<Node> nodes;
    for (size_t c = 0; c < counts.size(); ++c)
        if (counts[c] != 0)
            nodes.push_back({counts[c], static_cast<uint8_t>(c), nullptr, nullptr});

    // Merges the two rarest nodes until a single one is left.
    while (nodes.size() > 1)
    {
        std::ranges::stable_sort(nodes, std::greater(), &Node::count);
        Node zero = std::move(nodes.back());
        nodes.pop_back();
        Node& last = nodes.back();
        last = {zero.count + last.count, 0, std::make_unique<Node>(std::move(zero)),
                std::make_unique<Node>(std::move(last))};
    }
    std::vector<bool> code;
    if (!nodes.empty())
        Flatten(nodes.front(), code);
}

// Leaves are negative characters. Other nodes hold the index of their 0 branch; the 1 branch follows it.
void NameCoder::Flatten(const Node& node, std::vector<bool>& code)
{
    const size_t place = tree_.size();
    tree_.push_back(static_cast<int16_t>(0xFF00 | node.character));
    if (!node.zero)
    {
        codes_[node.character] = code;
        return;
    }
    code.push_back(true);
    Flatten(*node.one, code);
    tree_[place] = static_cast<int16_t>(tree_.size());
    code.back() = false;
    Flatten(*node.zero, code);
    code.pop_back();
}

Bytes NameCoder::Encode(const std::string& text) const
{
    Bytes bytes;
    size_t bit = 0;
    for (const char c : text)
        for (const bool isSet : codes_[static_cast<uint8_t>(c)])
        {
            if (bit % 8 == 0)
                bytes.push_back({});
            bytes.back() |= static_cast<std::byte>(isSet << bit++ % 8);
        }
    return bytes;
}
