#include "places/places.h"
#include "shapes/arena.h"

// A dry lake at noon: room for speed, ramps to fly from, and nowhere to hide.
Stage FryingPan()
{
    // Ridges between the middle and the edge. Who drives round the pan flies over them.
    std::vector<Mound> ramps;
    for (int i = 0; i < 4; ++i)
    {
        constexpr float kQuarter = 1.5708f, kAway = 50.0f;
        const float angle = (static_cast<float>(i) + 0.25f) * kQuarter;
        ramps.push_back({.middle = {kAway * std::cos(angle), 0, kAway * std::sin(angle)},
                         .direction = angle + kQuarter,
                         .height = 1.2f,
                         .halfLength = 12});
    }
    return MakeArena({.folder = "data/Tracks/Arena/Arena2/A/",
                      .daylight = &days::kNoon,
                      .ground = Ground::Clay,
                      .isDesert = true,
                      .floor = 74,
                      .rim = 14,
                      .hasStands = false,
                      .hasPiles = false,
                      .mounds = ramps,
                      .props = {{"Cone", 0, 8, 16, 29}, {"Drum", 40, 4, 4, 116}, {"HayBale", 98, 4, 4, 116}},
                      .land = 600,
                      .seed = 151,
                      .autumn = 1});
}
