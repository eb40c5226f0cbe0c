#pragma once

#include "core/byte_reader.h"

// A square grid of values from 0 to 15, two per byte.
class CellMap
{
public:
    CellMap() = default;
    CellMap(Bytes cells, int side) : cells_(std::move(cells)), side_(side) {}

    int Side() const { return side_; }
    bool IsEmpty() const { return side_ == 0; }
    int At(int column, int row) const
    {
        const int cell = column + row * side_;
        return std::to_integer<int>(cells_[cell / 2]) >> (cell % 2 * 4) & 15;
    }

private:
    Bytes cells_;
    int side_ = 0;
};
