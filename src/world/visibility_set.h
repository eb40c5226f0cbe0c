#pragma once

#include "core/byte_reader.h"
#include "core/exported.h"
#include "core/maths.h"

#include <cstdint>
#include <string>
#include <vector>

namespace KVISUAL::PVS
{
// The parts of a visibility file that lies in memory.
struct Decoder
{
    const std::byte* block = nullptr;

    const std::byte* cellTable = nullptr;  // u16 for each cell: its row, or 0xFFFF: it sees nothing
    const std::byte* objectMap = nullptr;  // s16 for each object: its cluster; below 0 it is never seen
    const std::byte* cellTree = nullptr;   // null without one
    const std::byte* bitOffsets = nullptr; // u32 for each row: where its code begins
    const std::byte* decodeTree = nullptr; // s16 for each entry
    const std::byte* bits = nullptr;
};

// Finds the parts by the offsets at the block's beginning. Tools call it too.
EXPORTED void Initialize(Decoder* decoder);
} // namespace KVISUAL::PVS

// What cannot be seen from where the camera is, however it turns: a stage's file
// geometry/track_spvs.gen. Without one everything may be seen.
class VisibilitySet
{
public:
    void Load(const std::string& path); // a missing file is none
    void Read(ByteView bytes, const std::string& path);

    // Objects of one cluster are seen together.
    struct View
    {
        const std::vector<int16_t>* clusters = nullptr; // of each object
        const std::vector<uint8_t>* row = nullptr;      // a bit for each cluster

        // Objects that the file does not know are always visible.
        bool IsVisible(uint32_t object) const
        {
            if (!row || object >= clusters->size())
                return true;
            const int cluster = (*clusters)[object];
            return cluster >= 0 && ((*row)[cluster / 8] >> (cluster % 8) & 1) != 0;
        }
    };
    View From(const Vector3& camera) const;

private:
    // Parts the cells by planes.
    struct CellNode
    {
        Vector3 normal;
        float distance;
        int next; // how far on its two nodes stand, less one; below 0 the cell's number, inverted
    };

    void ReadCellTree(ByteReader& file, size_t offset);
    int FindCell(const Vector3& position) const; // -1 outside of all

    Vector3 minimum_, maximum_;
    std::vector<CellNode> cellTree_;
    std::vector<uint16_t> cells_; // the row of each
    std::vector<int16_t> clusters_;
    std::vector<std::vector<uint8_t>> rows_; // the last one sees nothing
};
