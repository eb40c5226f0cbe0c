#pragma once

#include "art/path.h"

#include <functional>

// Tells how much of each pixel the path covers, a row at a time: the function gets the
// row, its first covered column, and one value from 0 to 1 for each column from there.
void ForEachCoveredRow(const Path& path, float scale, int width, int height,
                       const std::function<void(int row, int column, const std::vector<float>& shares)>& use);
