#include "shapes/circuit.h"

#include "shapes/scenery.h"

namespace circuit
{
namespace
{
constexpr float kSpacing = 5.0f;

// Kerbs lie where drivers cut, which is in bends.
constexpr float kKerbBelow = 90.0f;

void AddKerbs(Mesh& mesh, std::span<const Station> stations)
{
    constexpr float kWidth = 1.2f, kHeight = 0.08f;
    size_t first = 0;
    for (size_t i = 1; i < stations.size(); ++i)
    {
        const bool isBend = Line().RadiusAt(stations[i - 1].distance) < kKerbBelow;
        const bool goesOn =
            i + 1 < stations.size() && (Line().RadiusAt(stations[i].distance) < kKerbBelow) == isBend;
        if (goesOn)
            continue;
        const Ground ground = isBend ? Ground::Kerb : Ground::Grass;
        const float height = isBend ? kHeight : 0.0f;
        const std::span<const Station> part = stations.subspan(first, i - first + 1);
        Sweep(mesh, part, {ground, {kHalfWidth, 0}, {kHalfWidth + kWidth, height}});
        Sweep(mesh, part, {ground, {-kHalfWidth - kWidth, height}, {-kHalfWidth, 0}});
        first = i;
    }
}

} // namespace

const Course& Line()
{
    static const Course line({{-120, 0, -130},
                              {-40, 0, -132},
                              {50, 0.5f, -130},
                              {130, 1.5f, -112},
                              {172, 3.5f, -52},
                              {150, 5.5f, 10},
                              {96, 7, 34},
                              {62, 7.5f, 78},
                              {84, 6.5f, 132},
                              {50, 5, 172},
                              {-20, 4, 166},
                              {-70, 4.5f, 120},
                              {-88, 6.5f, 60},
                              {-140, 4, 24},
                              {-188, 1.5f, -20},
                              {-186, 0.5f, -88}},
                             0.08f);
    return line;
}

namespace
{
// The people who came for the start, to the right of the line.
void AddStand(Mesh& mesh, std::span<const Station> stations)
{
    constexpr float kBefore = 45, kBehind = 30;
    const float line = Gates().back().distance;
    std::vector<Station> part;
    for (const Station& station : stations)
        if (station.distance > line - kBefore && station.distance < line + kBehind)
            part.push_back(station);
    constexpr float kFront = kWall + 2, kBack = kFront + 9;
    Sweep(mesh, part, {Ground::Boards, {kFront, -1.5f}, {kFront, 1.6f}});
    Sweep(mesh, part, {Ground::Crowd, {kFront, 1.6f}, {kBack, 7}});
    Sweep(mesh, part, {Ground::Wall, {kBack, 7}, {kBack, -2}});
    for (const Station& end : {part.front(), part.back()})
        AddBox(mesh, Ground::Steel, end, {kFront, -2}, {kBack, 1.5f}, 0.4f);
}
} // namespace

std::vector<Patch> Shape()
{
    const std::vector<Station> stations = Line().Stations(kSpacing);
    Mesh mesh;
    Sweep(mesh, stations, {Ground::Road, {-kHalfWidth, 0}, {kHalfWidth, 0}});
    AddKerbs(mesh, stations);
    constexpr float kVerge = kHalfWidth + 1.2f, kWallTop = 1.1f, kWallWidth = 0.4f, kBank = kWall + 6;
    Sweep(mesh, stations, {Ground::Grass, {kVerge, 0}, {kWall, -0.1f}});
    Sweep(mesh, stations, {Ground::Grass, {-kWall, -0.1f}, {-kVerge, 0}});

    // Sponsors face the drivers; behind them is concrete, and the bank runs into the land.
    Sweep(mesh, stations, {Ground::Boards, {kWall, -0.1f}, {kWall, kWallTop}});
    Sweep(mesh, stations, {Ground::Wall, {kWall, kWallTop}, {kWall + kWallWidth, kWallTop}});
    Sweep(mesh, stations, {Ground::Wall, {kWall + kWallWidth, kWallTop}, {kWall + kWallWidth, -0.3f}});
    Sweep(mesh, stations, {Ground::Boards, {-kWall, kWallTop}, {-kWall, -0.1f}});
    Sweep(mesh, stations, {Ground::Wall, {-kWall - kWallWidth, kWallTop}, {-kWall, kWallTop}});
    Sweep(mesh, stations, {Ground::Wall, {-kWall - kWallWidth, -0.3f}, {-kWall - kWallWidth, kWallTop}});
    Sweep(mesh, stations, {Ground::Grass, {kWall + kWallWidth, -0.2f}, {kBank, -1.4f}});
    Sweep(mesh, stations, {Ground::Grass, {-kBank, -1.4f}, {-kWall - kWallWidth, -0.2f}});

    constexpr float kLand = 720;
    AddLand(mesh, Line(), kBank, kLand, 101);
    AddPines(mesh, Line(), kBank + 4, kLand - 40, 102);
    AddStand(mesh, stations);
    AddFinishArch(mesh, Gates().back(), kHalfWidth + 2);
    return mesh.Cut();
}

std::vector<Station> Grid()
{
    std::vector<Station> places;
    for (int i = 0; i < 8; ++i)
    {
        // Two by two, one of each pair half a length behind.
        Station station = Line().At(Gates().back().distance - 8.0f - 8.0f * static_cast<float>(i / 2) -
                                    3.0f * static_cast<float>(i % 2));
        station.place = station.At(i % 2 == 0 ? -2.4f : 2.4f);
        places.push_back(station);
    }
    return places;
}

std::vector<Station> Gates()
{
    constexpr float kFinish = 100.0f; // behind the first point, on the long straight
    std::vector<Station> gates;
    for (int i = 1; i <= 4; ++i)
        gates.push_back(Line().At(kFinish + Line().Length() * static_cast<float>(i % 4) / 4));
    return gates;
}
} // namespace circuit
