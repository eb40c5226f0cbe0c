#include "writers/visibility_writer.h"

#include "writers/byte_writer.h"

#include <array>
#include <cmath>
#include <functional>
#include <map>
#include <memory>
#include <queue>

namespace
{
// A Huffman code: frequent bytes get short codes. In the file, an inner node holds the index of its second
// child, and the first child follows it; a leaf is negative, with the byte in its low half.
class Codes
{
public:
    explicit Codes(const std::vector<Bytes>& rows)
    {
        std::map<std::byte, size_t> counts;
        for (const Bytes& row : rows)
            for (const std::byte byte : row)
                ++counts[byte];
        const auto isRarer = [](const Node* a, const Node* b) { return a->count > b->count; };
        std::priority_queue<Node*, std::vector<Node*>, decltype(isRarer)> open(isRarer);
        for (const auto& [byte, count] : counts)
            open.push(Make({count, byte}));
        while (open.size() > 1)
        {
            Node* first = open.top();
            open.pop();
            Node* second = open.top();
            open.pop();
            open.push(Make({first->count + second->count, {}, first, second}));
        }
        if (!open.empty())
            Lay(*open.top(), {});
    }

    const std::vector<int16_t>& Tree() const { return tree_; }
    const std::vector<bool>& Of(std::byte byte) const { return codes_.at(byte); }

private:
    struct Node
    {
        size_t count;
        std::byte byte{};
        Node* first = nullptr;
        Node* second = nullptr;
    };

    Node* Make(const Node& node) { return nodes_.emplace_back(std::make_unique<Node>(node)).get(); }

    void Lay(const Node& node, std::vector<bool> code)
    {
        const size_t place = tree_.size();
        if (!node.first)
        {
            tree_.push_back(static_cast<int16_t>(0xFF00 | std::to_integer<int>(node.byte)));
            codes_[node.byte] = code;
            return;
        }
        tree_.push_back(0);
        code.push_back(false);
        Lay(*node.first, code);
        tree_[place] = static_cast<int16_t>(tree_.size());
        code.back() = true;
        Lay(*node.second, code);
    }

    std::vector<std::unique_ptr<Node>> nodes_;
    std::vector<int16_t> tree_;
    std::map<std::byte, std::vector<bool>> codes_;
};

Bytes Packed(const std::vector<bool>& bits)
{
    Bytes bytes((bits.size() + 7) / 8);
    for (size_t i = 0; i < bits.size(); ++i)
        if (bits[i])
            bytes[i / 8] |= std::byte{1} << (i % 8);
    return bytes;
}

// Each plane comes before its two children, which are adjacent.
class CellTree
{
public:
    explicit CellTree(const VisibilitySource& source) : source_(source)
    {
        nodes_.resize(1);
        Lay(0, source.planes.empty() ? -1 : 0);
    }

    void Write(ByteWriter& file) const
    {
        for (const Node& node : nodes_)
        {
            file.Write(node.code);
            for (int axis = 0; axis < 3; ++axis)
                file.Write(static_cast<int16_t>(std::lrint(node.normal[axis] * 32767.0f)));
            file.Write(node.distance);
        }
    }

private:
    struct Node
    {
        uint16_t code = 0;
        Vector3 normal;
        float distance = 0.0f;
    };

    void Lay(size_t place, int plane)
    {
        if (plane < 0)
        {
            nodes_[place].code = static_cast<uint16_t>(0x8000 | (-1 - plane));
            return;
        }
        const VisibilitySource::Plane& p = source_.planes.at(plane);
        const size_t children = nodes_.size();
        nodes_.resize(children + 2);
        nodes_[place] = {static_cast<uint16_t>(children - place - 1), p.normal, p.distance};
        Lay(children, p.behind);
        Lay(children + 1, p.before);
    }

    const VisibilitySource& source_;
    std::vector<Node> nodes_;
};
} // namespace

Bytes WriteVisibility(const VisibilitySource& source)
{
    std::vector<Bytes> rows;
    for (const std::vector<bool>& cell : source.cells)
        rows.push_back(Packed(cell));
    const Codes codes(rows);
    std::vector<bool> bits;
    std::vector<uint32_t> starts;
    for (const Bytes& row : rows)
    {
        starts.push_back(static_cast<uint32_t>(bits.size()));
        for (const std::byte byte : row)
            bits.insert(bits.end(), codes.Of(byte).begin(), codes.Of(byte).end());
    }

    ByteWriter file;
    const auto number = [&file](size_t value) { file.Write(static_cast<uint32_t>(value)); };
    for (int i = 0; i < 14; ++i)
        number(0); // placeholders for the sections' offsets
    file.Write(source.minimum);
    file.Write(source.maximum);
    number(0);
    number(source.cells.size());
    number(source.cells.empty() ? 0 : source.cells.front().size());
    file.Write(std::array<uint32_t, 3>{});
    number(source.clusters.size());

    const auto part = [&file](size_t word)
    {
        file.PadTo(4);
        file.Patch(word * 4, static_cast<uint32_t>(file.Size()));
    };
    part(1);
    for (uint16_t row = 0; row < source.cells.size(); ++row)
        file.Write(row);
    part(2);
    file.WriteArray(std::span<const int16_t>(source.clusters));
    part(3);
    CellTree(source).Write(file);
    part(5);
    file.WriteArray(std::span<const uint32_t>(starts));
    part(6);
    file.WriteArray(std::span<const int16_t>(codes.Tree()));
    part(7);
    file.WriteBytes(Packed(bits));
    return file.Take();
}
