#pragma once

#include "core/byte_reader.h"
#include "core/maths.h"

#include <cstdint>
#include <span>
#include <vector>

struct StaticTreeFile
{
    Bytes bytes;
    std::vector<uint32_t> leaves; // the leaf of each box
};

struct LeafBox
{
    Vector3 centre, half;
};

// geometry/track_bvh.gen: a bounding volume hierarchy of everything that never moves, with up to eight boxes
// in a leaf. A leaf's number in the visibility set is its box's index in the list.
StaticTreeFile WriteStaticTree(std::span<const LeafBox> boxes);
