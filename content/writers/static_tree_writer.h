#pragma once

#include "core/byte_reader.h"
#include "core/maths.h"

#include <cstdint>
#include <span>
#include <vector>

struct StaticTreeFile
{
    Bytes bytes;
    std::vector<uint32_t> leaves; // where each box went
};

struct LeafBox
{
    Vector3 centre, half;
};

// The file geometry/track_bvh.gen for boxes that stand for good: halves of halves, until eight or less
// lie together. A leaf's number in the visibility set is its box's place in the list.
StaticTreeFile WriteStaticTree(std::span<const LeafBox> boxes);
