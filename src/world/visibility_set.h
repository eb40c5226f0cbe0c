#pragma once

#include "core/byte_reader.h"
#include "core/exported.h"
#include "core/maths.h"

#include <cstdint>
#include <string>
#include <vector>

namespace KVISUAL::PVS
{
// The parts of a visibility file in memory.
struct Decoder
{
    const std::byte* block = nullptr;

    const std::byte* cellTable = nullptr;  // u16 per cell: its row, or 0xFFFF if nothing is visible
    const std::byte* objectMap = nullptr;  // s16 per object: its cluster; never visible if negative
    const std::byte* cellTree = nullptr;   // may be null
    const std::byte* bitOffsets = nullptr; // u32 per row: where its code starts
    const std::byte* decodeTree = nullptr; // s16 per entry
    const std::byte* bits = nullptr;
};

// Finds the parts from the offsets at the start of the block. Also called by external tools.
EXPORTED void Initialize(Decoder* decoder);
} // namespace KVISUAL::PVS

// What can be seen from the camera's position in any direction, from a stage's file geometry/track_spvs.gen.
// Without the file, everything counts as visible.
class VisibilitySet
{
public:
    void Load(const std::string& path); // the file may be missing
    void Read(ByteView bytes, const std::string& path);

    // Objects in the same cluster become visible together.
    struct View
    {
        const std::vector<int16_t>* clusters = nullptr; // of each object
        const std::vector<uint8_t>* row = nullptr;      // one bit per cluster

        // Objects that are not in the file are always visible.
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
    // Finds the cell by splitting space with planes.
    struct CellNode
    {
        Vector3 normal;
        float distance;
        int next; // offset of its two child nodes minus 1; or, if negative, the inverted cell number
    };

    void ReadCellTree(ByteReader& file, size_t offset);
    int FindCell(const Vector3& position) const; // -1 if outside all cells

    Vector3 minimum_, maximum_;
    std::vector<CellNode> cellTree_;
    std::vector<uint16_t> cells_; // each cell's row
    std::vector<int16_t> clusters_;
    std::vector<std::vector<uint8_t>> rows_; // in the last one nothing is visible
};
