#include "shapes/meadow.h"

#include "shapes/scenery.h"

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
    const auto shape = [line, seed]
    {
        const Land land{.course = line, .level = 60, .sunk = 0, .side = kLand, .seed = seed};
        const auto isStrip = [](float x, float z)
        { return std::abs(x - kMiddle) < kHalfWidth && std::abs(z) < kHalfLength; };
        MeshBuilder mesh;
        AddLand(mesh, land, [&](float x, float z) { return isStrip(x, z) ? Ground::Road : Ground::Grass; });
        AddPines(mesh, land, 90);
        return mesh.Cut();
    };
    return {.folder = folder,
            .line = line,
            .isCircuit = false,
            .roadHalf = kHalfWidth,
            .driversLeft = -kHalfWidth,
            .driversRight = kHalfWidth,
            .grid = grid,
            .worldHalf = kLand / 2,
            .shape = shape};
}
