#pragma once

#include "core/maths.h"
#include "world/ai_route.h"

#include <cstdint>

class ByteReader;

// A stage's data/trackai.bin, as it lies there: words of four bytes throughout. A header
// with the number of routes, the routes, then blocks that each begin with a tag.
namespace track_ai_file
{
constexpr uint32_t kMaxRoutes = 16;

enum Tag : uint32_t
{
    ROUTE_WITH_VALUES = 0x290276, // a route that ends with RouteValues
    POINTS_IN_SCRIPTS = 0x280276, // grid and split points lie in scripts of their own
    POINTS = 0x280876,            // or here
    SECTOR_TREE = 0x290276,
};

struct Header
{
    uint32_t spare;
    uint32_t numRoutes;
};

// What a reader works out anew is marked with "again".
struct Section
{
    uint32_t spare0;
    uint32_t next, nextRoute, prev, prevRoute;
    Vector3 normals[3]; // again
    Vector3 leftPoint, rightPoint, insetLeftPoint, insetRightPoint, racingPoint;
    Vector3 directions[2];         // again
    float laterals[3];             // again
    float length, width, distance; // again
    float speedLimit;
    float corner[4]; // again
    uint32_t resetAllowed;
    uint32_t index; // again
    uint32_t route;
    int32_t partner; // the fork, in the first section of another route; else -1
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
    uint32_t section; // its route in the top 8 bits
    Vector3 min, max;
};

// The leaves from `first` on, or without a count the two nodes from there on.
struct SectorNode
{
    uint32_t first, count;
};

// Reads header and routes, links them, and works out their geometry. None when the file
// has none.
std::vector<AIRoute> ReadRoutes(ByteReader& file);
} // namespace track_ai_file
