#pragma once

#include "art/path.h"

#include <functional>

// Rasterises a path, a row of pixels at a time. `use` gets the row, its first covered column, and the
// coverage from 0 to 1 of each pixel from there.
void ForEachCoveredRow(const Path& path, float scale, int width, int height,
                       const std::function<void(int row, int column, const std::vector<float>& shares)>& use);
