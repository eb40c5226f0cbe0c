#include "formats/format.h"

#include "world/ring_road.h"
#include "world/track_ai.h"

namespace
{
const FormatRegistration road({
    "road in sections",
    []
    {
        TrackAISource source = RingRoad();
        source.routes.push_back(
            {.sections = {source.routes[0].sections[3], source.routes[0].sections[4]}, .fork = 3, .join = 5});
        return WriteTrackAI(source);
    },
    [](ByteView bytes)
    {
        ByteReader file(bytes, "damaged.bin");
        TrackAI model;
        model.Read(file, [](ByteReader& points) { points.Take(7 * 4, "no points"); });
        for (const float metres : {3.0f, 37.0f, 250.0f})
            model.FindSection(OnRingRoad(metres), model.GetSection(3));
    },
});
} // namespace
