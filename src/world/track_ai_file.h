#pragma once

#include "core/maths.h"
#include "world/ai_route.h"

#include <cstdint>

class ByteReader;

// The layout of a stage's data/trackai.bin, which consists of 32-bit words: a header with the number of
// routes, the routes, and then blocks that start with a tag.
namespace track_ai_file
{
constexpr uint32_t kMaxRoutes = 16;

enum Tag : uint32_t
{
    ROUTE_WITH_VALUES = 0x290276, // a route followed by RouteValues
    POINTS_IN_SCRIPTS = 0x280276, // grid and split points are in separate scripts
    POINTS = 0x280876,            // they are in this file
    SECTOR_TREE = 0x290276,
};

struct Header
{
    uint32_t spare;
    uint32_t numRoutes;
};

// Readers compute the fields marked "computed" themselves.
struct Section
{
    uint32_t spare0;
    uint32_t next, nextRoute, prev, prevRoute;
    Vector3 normals[3]; // computed
    Vector3 leftPoint, rightPoint, insetLeftPoint, insetRightPoint, racingPoint;
    Vector3 directions[2];         // computed
    float laterals[3];             // computed
    float length, width, distance; // computed
    float speedLimit;
    float corner[4]; // computed
    uint32_t resetAllowed;
    uint32_t index; // computed
    uint32_t route;
    int32_t partner; // the fork, in the first section of another route; otherwise -1
    uint32_t spare1, spare2;
};
static_assert(sizeof(Section) == 208);

struct RouteValues
{
    uint32_t kind;
    float weight, minimumSpeed, maximumSpeed;
    uint32_t playerLimit;
};

struct SectorLeaf
{
    uint32_t spare;
    uint32_t section; // with its route in the top 8 bits
    Vector3 min, max;
};

// The first of its leaves, or of two child nodes if the count is 0.
struct SectorNode
{
    uint32_t first, count;
};

// Reads the header and the routes, links them and computes their geometry. Empty if the file has no routes.
std::vector<AIRoute> ReadRoutes(ByteReader& file);
} // namespace track_ai_file
