#include "world/track_ai_file.h"

#include "core/byte_reader.h"

namespace track_ai_file
{
namespace
{
// Sections can only be linked once all routes are read.
using Records = std::vector<std::vector<Section>>;

AIRoute ReadRoute(ByteReader& file, int index, std::vector<Section>& records)
{
    AIRoute route;
    route.index = index;
    const auto tag = file.Read<uint32_t>("route tag");
    records = file.ReadArray<Section>(file.ReadCount(sizeof(Section), "sections"), "sections");
    for (const Section& record : records)
    {
        AISection& section = route.sections.emplace_back();
        section.leftPoint = record.leftPoint;
        section.rightPoint = record.rightPoint;
        section.insetLeftPoint = record.insetLeftPoint;
        section.insetRightPoint = record.insetRightPoint;
        section.racingPoint = record.racingPoint;
        section.speedLimit = record.speedLimit;
        section.resetAllowed = record.resetAllowed != 0;
    }
    if (tag == ROUTE_WITH_VALUES)
    {
        const auto values = file.Read<RouteValues>("route values");
        route.kind = static_cast<int>(values.kind);
        route.weight = values.weight;
        route.minimumSpeed = values.minimumSpeed;
        route.maximumSpeed = values.maximumSpeed;
        route.playerLimit = static_cast<int>(values.playerLimit);
    }
    file.Read<uint32_t>("end of a route");
    return route;
}

AISection* FindLinked(ByteReader& file, std::vector<AIRoute>& routes, uint32_t route, uint32_t section)
{
    if (route >= routes.size() || routes[route].sections.empty())
        file.Refuse("a section leads to route %u of %zu, which has none", route, routes.size());
    std::vector<AISection>& sections = routes[route].sections;
    return &sections[(section & 0xFFFF) % sections.size()];
}

void LinkRoute(ByteReader& file, std::vector<AIRoute>& routes, AIRoute& route,
               const std::vector<Section>& records)
{
    const bool isMain = route.index == 0;
    for (size_t i = 0; i < records.size(); ++i)
    {
        const Section& record = records[i];
        AISection& section = route.sections[i];
        section.route = &route;
        section.next = FindLinked(file, routes, isMain ? 0 : record.nextRoute, record.next);
        section.prev = FindLinked(file, routes, isMain ? 0 : record.prevRoute, record.prev);
    }
    if (isMain || records.empty())
        return;
    AISection& start = route.sections.front();
    start.routeStart = true;
    if (records.front().partner == -1 || records.front().route == 0)
        return;
    start.partner = routes.front().GetSection(records.front().partner);
    if (start.partner)
        start.partner->partner = &start;
}
} // namespace

std::vector<AIRoute> ReadRoutes(ByteReader& file)
{
    const auto header = file.Read<Header>("header");
    if (header.numRoutes > kMaxRoutes)
        file.Refuse("%u routes, expected at most %u", header.numRoutes, kMaxRoutes);
    std::vector<AIRoute> routes;
    Records records(header.numRoutes);
    for (uint32_t i = 0; i < header.numRoutes; ++i)
        routes.push_back(ReadRoute(file, static_cast<int>(i), records[i]));
    for (AIRoute& route : routes)
        LinkRoute(file, routes, route, records[route.index]);
    for (AIRoute& route : routes)
        route.ComputeSectionGeometry(true);
    return routes;
}
} // namespace track_ai_file
