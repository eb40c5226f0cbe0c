#pragma once

#include "core/byte_reader.h"

#include <functional>

// A stage's .4b file: a map of 256 x 256 cells with a value from 0 to 15 each. It covers a square around the
// middle of the stage that reaches `half` metres to each side, and its rows start at the far end, where z is
// largest.
Bytes CellMap(float half, const std::function<int(float x, float z)>& valueAt);
