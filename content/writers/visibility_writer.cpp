#include "writers/visibility_writer.h"

#include "writers/byte_writer.h"
#include "writers/huffman_code.h"

#include <array>
#include <cmath>

namespace
{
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
    ByteWriter all;
    for (const std::vector<bool>& cell : source.cells)
        all.WriteBytes(rows.emplace_back(PackBits(cell)));
    const HuffmanCode code(all.Take(), false);
    std::vector<bool> bits;
    std::vector<uint32_t> starts;
    for (const Bytes& row : rows)
    {
        starts.push_back(static_cast<uint32_t>(bits.size()));
        code.Encode(row, bits);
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
    file.WriteArray(code.Tree());
    part(7);
    file.WriteBytes(PackBits(bits));
    return file.Take();
}
