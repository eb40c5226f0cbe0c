#include "shapes/scenery.h"

#include "art/colour.h"
#include "art/noise.h"

#include <algorithm>
#include <numbers>

namespace
{
constexpr float kCell = 12.0f;

// Somewhere between two corners of the square, by chance.
float Spread(int i, int axis, float side, uint32_t seed)
{
    return (RandomAt(i, axis, seed) - 0.5f) * side;
}

void AddPine(MeshBuilder& mesh, const Vector3& foot, float height, float turn)
{
    constexpr int kSides = 6;
    constexpr float kTurn = 2 * std::numbers::pi_v<float>;
    for (int tier = 0; tier < 3; ++tier)
    {
        const float low = height * (0.12f + 0.24f * static_cast<float>(tier));
        const float high = tier == 2 ? height : low + height * 0.42f;
        const float radius = height * (0.2f - 0.045f * static_cast<float>(tier));
        const Corner top{foot + Vector3{0, high, 0}, {}, {0.5f, 0}};
        for (int i = 0; i < kSides; ++i)
        {
            const auto edge = [&](int side)
            {
                const float angle = turn + kTurn * static_cast<float>(side % kSides) / kSides;
                return Corner{foot + Vector3{std::cos(angle) * radius, low, std::sin(angle) * radius},
                              {},
                              {static_cast<float>(side) / kSides, 1}};
            };
            mesh.AddTriangle(Ground::Pine, top, edge(i + 1), edge(i));
        }
    }
}
} // namespace

float Land::HeightAt(float x, float z) const
{
    const Course::Nearest nearest = course.FindNearest(x, z);
    const float hills = (Clouds(x / 90 + 50, z / 90 + 50, 3, 0, seed) - 0.35f) * 30;
    const float below = nearest.away < corridor + kCell ? sunk : sunk * 0.4f;
    // It begins at the edge of the track, which may lean or jump, and goes over to the height around it.
    constexpr float kApproach = 40.0f;
    const Station station = course.At(nearest.distance);
    const float side = Dot({x - station.place.x, 0, z - station.place.z}, station.right);
    const float edge = station.At(std::clamp(side, -corridor, corridor)).y;
    const float around =
        std::lerp(edge, course.HeightAround(x, z), Smooth(corridor, corridor + kApproach, nearest.away));
    const float height =
        around - below + hills * Smooth(corridor + level, corridor + level + 98, nearest.away);
    if (lakes.empty())
        return height;
    constexpr float kShore = 1.2f, kBed = -3.5f;
    // Low land is pressed together above the shore instead of being cut off flat.
    float dry = height > 2 * kShore ? height : kShore + kShore * std::exp((height - 2 * kShore) / kShore);
    for (const Lake& lake : lakes)
        dry = std::lerp(kBed, dry,
                        Smooth(lake.radius - 10, lake.radius + lake.slope,
                               std::hypot(x - lake.middle.x, z - lake.middle.y)));
    return dry;
}

bool Land::IsLake(float x, float z) const
{
    constexpr float kShore = 4.0f;
    return std::ranges::any_of(
        lakes, [&](const Lake& lake)
        { return std::hypot(x - lake.middle.x, z - lake.middle.y) < lake.radius + kShore; });
}

void AddLand(MeshBuilder& mesh, const Land& land, const std::function<Ground(float x, float z)>& groundAt)
{
    const int cells = static_cast<int>(land.side / kCell);
    std::vector<Corner> corners;
    for (int row = 0; row <= cells; ++row)
        for (int column = 0; column <= cells; ++column)
        {
            const float x = (static_cast<float>(column) - static_cast<float>(cells) / 2) * kCell;
            const float z = (static_cast<float>(row) - static_cast<float>(cells) / 2) * kCell;
            const Vector3 place{x, land.HeightAt(x, z), z};
            corners.push_back(
                {place, {}, {x / LookOf(Ground::Grass).across, -z / LookOf(Ground::Grass).along}});
        }
    const auto isCovered = [&](const Corner& corner)
    { return land.course.FindNearest(corner.position.x, corner.position.z).away < land.corridor - 2; };
    for (int row = 0; row < cells; ++row)
        for (int column = 0; column < cells; ++column)
        {
            const Corner* near = &corners[static_cast<size_t>(row * (cells + 1) + column)];
            const Corner* far = near + cells + 1;
            if (!isCovered(near[0]) || !isCovered(near[1]) || !isCovered(far[0]) || !isCovered(far[1]))
                mesh.AddQuad(groundAt(near->position.x + kCell / 2, near->position.z + kCell / 2), near[0],
                             far[0], far[1], near[1]);
        }
}

void AddPines(MeshBuilder& mesh, const Land& land, float clear)
{
    constexpr int kPlaces = 2600;
    const uint32_t seed = land.seed + 1;
    const float side = land.side - 40;
    for (int i = 0; i < kPlaces; ++i)
    {
        const float x = Spread(i, 0, side, seed), z = Spread(i, 1, side, seed);
        const bool isWood = Noise(x / 55 + 40, z / 55 + 40, 0, seed) > 0.47f;
        if (!isWood || land.IsLake(x, z) || land.course.FindNearest(x, z).away < clear)
            continue;
        const float height = 8 + 9 * RandomAt(i, 2, seed);
        AddPine(mesh, {x, land.HeightAt(x, z) - 0.8f, z}, height, RandomAt(i, 3, seed) * 6);
    }
}

void AddPinesBesideRoad(MeshBuilder& mesh, const Land& land, float clear,
                        const std::function<bool(float distance, float side)>& hasRoom)
{
    constexpr float kSpacing = 7.0f, kDeep = 9.0f;
    const uint32_t seed = land.seed + 2;
    const int count = static_cast<int>(land.course.Length() / kSpacing);
    for (int i = 0; i < 2 * count; ++i)
    {
        const float distance = (static_cast<float>(i / 2) + RandomAt(i, 0, seed)) * kSpacing;
        const float away = clear + kDeep * RandomAt(i, 1, seed), side = i % 2 == 0 ? away : -away;
        const Vector3 place = land.course.At(distance).At(side);
        // In groups, with gaps for the sun and for those who look over the land.
        const bool isGroup = Noise(place.x / 30 + 40, place.z / 30 + 40, 0, seed) > 0.5f;
        if (!isGroup || !hasRoom(distance, side) || land.IsLake(place.x, place.z) ||
            land.course.FindNearest(place.x, place.z).away < clear)
            continue;
        AddPine(mesh, {place.x, land.HeightAt(place.x, place.z) - 0.8f, place.z},
                9 + 9 * RandomAt(i, 2, seed), RandomAt(i, 3, seed) * 6);
    }
}

void AddBox(MeshBuilder& mesh, Ground ground, const Station& station, Vector2 left, Vector2 right,
            float length)
{
    // `left` and `right` are the lower left and upper right corners of its front.
    const GroundLook& look = LookOf(ground);
    const auto corner = [&](float side, float height, float ahead, float u)
    {
        return Corner{station.At(side, height) + station.forward * ahead,
                      {},
                      {u / look.along, (right.y - height) / look.across}};
    };
    const auto wall = [&](Vector2 from, Vector2 to) { // x to the side, y ahead
        const float width = std::hypot(to.x - from.x, to.y - from.y);
        mesh.AddQuad(ground, corner(from.x, left.y, from.y, 0), corner(from.x, right.y, from.y, 0),
                     corner(to.x, right.y, to.y, width), corner(to.x, left.y, to.y, width));
    };
    const float half = length / 2;
    wall({left.x, -half}, {right.x, -half});
    wall({right.x, -half}, {right.x, half});
    wall({right.x, half}, {left.x, half});
    wall({left.x, half}, {left.x, -half});
    for (const float height : {left.y, right.y})
    {
        const Corner a = corner(left.x, height, -half, 0), b = corner(left.x, height, half, 0);
        const Corner c = corner(right.x, height, half, 0), d = corner(right.x, height, -half, 0);
        height == right.y ? mesh.AddQuad(ground, a, b, c, d) : mesh.AddQuad(ground, d, c, b, a);
    }
}

void AddFinishArch(MeshBuilder& mesh, const Station& line, float halfWidth)
{
    constexpr float kHeight = 6.0f, kPost = 0.5f;
    for (const float side : {-halfWidth, halfWidth})
        AddBox(mesh, Ground::Steel, line, {side - kPost / 2, -1}, {side + kPost / 2, kHeight + 1.6f}, kPost);
    AddBox(mesh, Ground::Flag, line, {-halfWidth + kPost / 2, kHeight},
           {halfWidth - kPost / 2, kHeight + 1.5f}, 0.3f);
}
