#include "art/noise.h"

#include <array>

float RandomAt(int x, int y, uint32_t seed)
{
    const uint32_t row = HashBits(static_cast<uint32_t>(y) + seed * 0x85ebca6b);
    return static_cast<float>(HashBits(static_cast<uint32_t>(x) ^ row) >> 8) / 16777216.0f;
}

namespace
{
// The values at the corners of a cell.
struct Square
{
    int column, row, period = -1;
    uint32_t seed;
    float aboveLeft, aboveRight, belowLeft, belowRight;
};

Square MakeSquare(int column, int row, int period, uint32_t seed)
{
    const auto corner = [=](int x, int y)
    {
        if (period > 0)
        {
            x = (x % period + period) % period;
            y = (y % period + period) % period;
        }
        return RandomAt(x, y, seed);
    };
    return {column,
            row,
            period,
            seed,
            corner(column, row),
            corner(column + 1, row),
            corner(column, row + 1),
            corner(column + 1, row + 1)};
}

int WholeBelow(float value)
{
    const int whole = static_cast<int>(value);
    return static_cast<float>(whole) > value ? whole - 1 : whole;
}

// Neighbouring pixels are mostly in the same cell, so the last one of each seed is cached.
const Square& SquareAt(int column, int row, int period, uint32_t seed)
{
    thread_local std::array<Square, 64> last;
    Square& square = last[seed % last.size()];
    if (square.column != column || square.row != row || square.period != period || square.seed != seed)
        square = MakeSquare(column, row, period, seed);
    return square;
}
} // namespace

float Noise(float x, float y, int period, uint32_t seed)
{
    const int column = WholeBelow(x), row = WholeBelow(y);
    const float u = x - static_cast<float>(column), v = y - static_cast<float>(row);
    const float su = u * u * u * (u * (u * 6 - 15) + 10), sv = v * v * v * (v * (v * 6 - 15) + 10);
    const Square& square = SquareAt(column, row, period, seed);
    const float above = square.aboveLeft + (square.aboveRight - square.aboveLeft) * su;
    const float below = square.belowLeft + (square.belowRight - square.belowLeft) * su;
    return above + (below - above) * sv;
}

float Clouds(float x, float y, int octaves, int period, uint32_t seed)
{
    float sum = 0.0f, weight = 0.5f, total = 0.0f;
    for (int i = 0; i < octaves; ++i)
    {
        sum += Noise(x, y, period, seed + static_cast<uint32_t>(i)) * weight;
        total += weight;
        weight *= 0.5f;
        x *= 2;
        y *= 2;
        period *= 2;
    }
    return sum / total;
}
