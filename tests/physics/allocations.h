#pragma once

#include <cstddef>

// How often this program has allocated.
size_t Allocations();
