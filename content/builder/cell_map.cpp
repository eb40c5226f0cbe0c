#include "builder/cell_map.h"

Bytes CellMap(float half, const std::function<int(float x, float z)>& valueAt)
{
    constexpr int kSide = 256;
    const auto along = [half](int cell)
    { return ((static_cast<float>(cell) + 0.5f) / kSide * 2 - 1) * half; };
    Bytes cells(kSide * kSide / 2); // two in each byte
    for (int row = 0; row < kSide; ++row)
        for (int column = 0; column < kSide; ++column)
        {
            const int cell = row * kSide + column;
            cells[cell / 2] |= static_cast<std::byte>(valueAt(along(column), -along(row)) << (cell % 2 * 4));
        }
    return cells;
}
