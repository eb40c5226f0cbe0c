#include "shapes/arena.h"

#include "shapes/scenery.h"

#include <numbers>

namespace arena
{
namespace
{
constexpr float kTurn = 2 * std::numbers::pi_v<float>;
} // namespace

const Course& Edge()
{
    static const Course edge = []
    {
        constexpr int kPoints = 24;
        std::vector<Vector3> points;
        for (int i = 0; i < kPoints; ++i)
        {
            const float angle = -kTurn * i / kPoints;
            points.push_back({std::cos(angle) * kFloor, 0, std::sin(angle) * kFloor});
        }
        return Course(points, 0);
    }();
    return edge;
}

std::vector<Patch> Shape()
{
    const std::vector<Station> stations = Edge().Stations(4.4f);
    Mesh mesh;
    // The floor is a fan of rings; driving round clockwise, the middle lies on the right.
    const auto centre = Vector3{0, 0, 0};
    constexpr int kRings = 4;
    const float across = LookOf(Ground::Earth).across;
    const auto onFloor = [&](const Station& station, int ring)
    {
        const Vector3 place = centre + (station.place - centre) * (static_cast<float>(ring) / kRings);
        return Corner{place, {}, {place.x / across, -place.z / across}};
    };
    for (size_t i = 0; i + 1 < stations.size(); ++i)
        for (int ring = 0; ring < kRings; ++ring)
            mesh.AddQuad(Ground::Earth, onFloor(stations[i], ring + 1), onFloor(stations[i + 1], ring + 1),
                         onFloor(stations[i + 1], ring), onFloor(stations[i], ring));

    // Outwards is to the left: the raised edge, the boards, the people, and a wall behind the last row.
    Sweep(mesh, stations, {Ground::Earth, {-4, 0.7f}, {0, 0}});
    Sweep(mesh, stations, {Ground::Earth, {-8, 2.4f}, {-4, 0.7f}});
    Sweep(mesh, stations, {Ground::Boards, {-8, 3.9f}, {-8, 2.4f}});
    Sweep(mesh, stations, {Ground::Wall, {-9, 3.9f}, {-8, 3.9f}});
    Sweep(mesh, stations, {Ground::Crowd, {-21, 11}, {-9, 3.9f}});
    Sweep(mesh, stations, {Ground::Wall, {-21, 12.2f}, {-21, 11}});
    Sweep(mesh, stations, {Ground::Wall, {-21.5f, 12.2f}, {-21, 12.2f}});
    Sweep(mesh, stations, {Ground::Wall, {-21.5f, -2}, {-21.5f, 12.2f}});

    constexpr float kLand = 480;
    AddLand(mesh, Edge(), 22, kLand, 111);
    AddPines(mesh, Edge(), 48, kLand - 40, 112);
    return mesh.Cut();
}

std::vector<Station> Grid()
{
    constexpr float kRadius = 34.0f;
    std::vector<Station> places;
    for (int i = 0; i < 8; ++i)
    {
        const float angle = kTurn * static_cast<float>(i) / 8;
        const Vector3 away{std::cos(angle), 0, std::sin(angle)};
        Station station;
        station.place = away * kRadius;
        station.forward = -away;
        station.up = {0, 1, 0};
        station.right = Cross(station.up, station.forward);
        places.push_back(station);
    }
    return places;
}
} // namespace arena
