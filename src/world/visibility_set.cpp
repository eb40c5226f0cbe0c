#include "world/visibility_set.h"

#include "core/file.h"

#include <algorithm>
#include <cstring>

namespace
{
constexpr uint32_t kMaxClusters = 16384;
constexpr uint16_t kSeesNothing = 0xFFFF;

template <typename T> T ValueAt(const std::byte* part, size_t index)
{
    T value;
    std::memcpy(&value, part + index * sizeof value, sizeof value);
    return value;
}

// Decodes the bytes of a row from a Huffman tree.
class RowDecoder
{
public:
    RowDecoder(ByteReader& file, const KVISUAL::PVS::Decoder& parts)
        : file_(file), parts_(parts), treeSize_(SizeFrom(parts.decodeTree) / 2),
          bitCount_(SizeFrom(parts.bits) * 8)
    {
    }

    std::vector<uint8_t> Decode(size_t bit, size_t byteCount) const
    {
        std::vector<uint8_t> row(byteCount);
        for (uint8_t& byte : row)
            byte = DecodeByte(bit);
        return row;
    }

private:
    size_t SizeFrom(const std::byte* part) const { return file_.Size() - (part - parts_.block); }

    uint8_t DecodeByte(size_t& bit) const
    {
        for (size_t entry = 0;;)
        {
            if (entry >= treeSize_)
                file_.Refuse("entry %zu of %zu in the tree of codes", entry, treeSize_);
            const auto value = ValueAt<int16_t>(parts_.decodeTree, entry);
            if (value < 0)
                return static_cast<uint8_t>(value);
            if (bit >= bitCount_)
                file_.Refuse("expected the codes to end before bit %zu", bitCount_);
            const bool isSet = (std::to_integer<int>(parts_.bits[bit / 8]) >> (bit % 8) & 1) != 0;
            ++bit;
            entry = isSet ? value : entry + 1;
        }
    }

    ByteReader& file_;
    const KVISUAL::PVS::Decoder& parts_;
    size_t treeSize_, bitCount_;
};

// The start of the file, except for its first word.
struct Header
{
    uint32_t unused0, offsets[7], unused1[6];
    Vector3 minimum, maximum;
    uint32_t unused2, cellCount, clusterCount, unused3[3], objectCount;
};
static_assert(sizeof(Header) == 108);

template <typename T>
std::vector<T> ReadTable(ByteReader& file, uint32_t offset, uint32_t count, const char* what)
{
    file.Seek(offset, what);
    return file.ReadArray<T>(count, what);
}
} // namespace

void KVISUAL::PVS::Initialize(Decoder* decoder)
{
    const auto part = [decoder](size_t word)
    {
        const auto offset = ValueAt<uint32_t>(decoder->block, word);
        return offset != 0 ? decoder->block + offset : nullptr;
    };
    decoder->cellTable = part(1);
    decoder->objectMap = part(2);
    decoder->cellTree = part(3);
    decoder->bitOffsets = part(5);
    decoder->decodeTree = part(6);
    decoder->bits = part(7);
}

void VisibilitySet::Load(const std::string& path)
{
    if (KCORE::File::Exists(path))
        Read(KCORE::File::ReadAll(path), path);
}

void VisibilitySet::Read(ByteView bytes, const std::string& path)
{
    ByteReader file(bytes, path);
    const auto header = file.Read<Header>("the header");
    for (const int part : {0, 1, 2, 4, 5, 6}) // the fourth is unused
        if (header.offsets[part] > bytes.size())
            file.Refuse("a part at %u of %zu bytes", header.offsets[part], bytes.size());
    if (header.clusterCount > kMaxClusters)
        file.Refuse("expected at most %u clusters, not %u", kMaxClusters, header.clusterCount);
    minimum_ = header.minimum;
    maximum_ = header.maximum;
    cells_ = ReadTable<uint16_t>(file, header.offsets[0], header.cellCount, "cells");
    clusters_ = ReadTable<int16_t>(file, header.offsets[1], header.objectCount, "objects");
    for (const int16_t cluster : clusters_)
        if (cluster >= static_cast<int>(header.clusterCount))
            file.Refuse("cluster %d of %u", cluster, header.clusterCount);
    if (header.offsets[2] != 0)
        ReadCellTree(file, header.offsets[2]);

    uint32_t rowCount = 0;
    for (const uint16_t row : cells_)
        if (row != kSeesNothing)
            rowCount = std::max(rowCount, row + 1u);
    const auto offsets = ReadTable<uint32_t>(file, header.offsets[4], rowCount, "rows");
    KVISUAL::PVS::Decoder parts{.block = bytes.data()};
    KVISUAL::PVS::Initialize(&parts);
    if (rowCount > 0 && (!parts.decodeTree || !parts.bits))
        file.Refuse("expected codes for %u rows", rowCount);
    rows_.clear();
    const size_t rowSize = (header.clusterCount + 7) / 8;
    for (const uint32_t offset : offsets)
        rows_.push_back(RowDecoder(file, parts).Decode(offset, rowSize));
    rows_.emplace_back(rowSize);
}

void VisibilitySet::ReadCellTree(ByteReader& file, size_t offset)
{
    file.Seek(offset, "the tree of cells");
    cellTree_.clear();
    for (size_t needed = 1; cellTree_.size() < needed;)
    {
        const auto code = file.Read<uint16_t>("a part of the tree of cells");
        const auto normal = file.Read<std::array<int16_t, 3>>("a plane between cells");
        const auto distance = file.Read<float>("a plane between cells");
        const auto component = [&](int i) { return static_cast<float>(normal[i]) / 32767.0f; };
        const int next = (code & 0x8000) != 0 ? ~(code & 0x7FFF) : code;
        if (next >= 0)
            needed = std::max(needed, cellTree_.size() + next + 3);
        cellTree_.push_back({{component(0), component(1), component(2)}, distance, next});
    }
}

int VisibilitySet::FindCell(const Vector3& p) const
{
    for (int axis = 0; axis < 3; ++axis)
        if (!(p[axis] >= minimum_[axis] && p[axis] <= maximum_[axis]))
            return -1;
    for (size_t i = 0; i < cellTree_.size();)
    {
        const CellNode& node = cellTree_[i];
        if (node.next < 0)
            return ~node.next;
        i += node.next + (Dot(node.normal, p) + node.distance <= 0.0f ? 1 : 2);
    }
    return -1;
}

VisibilitySet::View VisibilitySet::From(const Vector3& camera) const
{
    const int cell = FindCell(camera);
    if (cell < 0 || cell >= static_cast<int>(cells_.size()))
        return {};
    return {&clusters_, &rows_[std::min<size_t>(cells_[cell], rows_.size() - 1)]};
}
