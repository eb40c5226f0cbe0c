#include "shapes/meadow.h"

#include "shapes/scenery.h"

#include <algorithm>
#include <iterator>

Stage MakeMeadow(const std::string& folder, uint32_t seed)
{
    // The strip takes whole squares of the land, which lie between multiples of 12 m.
    constexpr float kHalfLength = 96, kHalfWidth = 6, kMiddle = kHalfWidth, kLand = 600;
    // Out along the strip, and back over the grass beside it.
    const Course line({{kMiddle, 0, -kHalfLength},
                       {kMiddle, 0, -32},
                       {kMiddle, 0, 32},
                       {kMiddle, 0, kHalfLength},
                       {40, 0, kHalfLength + 20},
                       {70, 0, kHalfLength},
                       {70, 0, 0},
                       {70, 0, -kHalfLength},
                       {40, 0, -kHalfLength - 20}});
    std::vector<Station> grid;
    for (int i = 0; i < 8; ++i)
        grid.push_back(line.At(70 - 8 * static_cast<float>(i)));
    const Land land{.course = line, .level = 60, .sunk = 0, .side = kLand, .seed = seed};
    const auto shape = [land]
    {
        const auto isStrip = [](float x, float z)
        { return std::abs(x - kMiddle) < kHalfWidth && std::abs(z) < kHalfLength; };
        MeshBuilder mesh;
        AddLand(mesh, land, [&](float x, float z) { return isStrip(x, z) ? Ground::Road : Ground::Grass; });
        std::vector<Patch> patches = mesh.Cut();
        std::ranges::move(FarLand(land), std::back_inserter(patches));
        return patches;
    };
    return {.folder = folder,
            .line = line,
            .isCircuit = false,
            .roadHalf = kHalfWidth,
            .driversLeft = -kHalfWidth,
            .driversRight = kHalfWidth,
            .grid = grid,
            .worldHalf = kLand / 2,
            .plants = {{PlantKind::Grass, 6.5f, 40, 1.0f, 0.3f},
                       {PlantKind::Flowers, 7, 40, 0.6f, 0.5f},
                       {PlantKind::Fern, 20, 40, 0.15f, 0.7f}},
            .shape = shape,
            .trees = [land] { return Woods(land, 90); }};
}
