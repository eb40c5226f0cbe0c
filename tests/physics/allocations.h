#pragma once

#include <cstddef>

// Number of allocations in this program so far.
size_t Allocations();
