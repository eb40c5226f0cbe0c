#include "shapes/arena.h"

#include "art/colour.h"
#include "shapes/scenery.h"

#include <array>
#include <numbers>

namespace
{
constexpr float kTurn = 2 * std::numbers::pi_v<float>;

Course Edge(float floor)
{
    constexpr int kPoints = 24;
    std::vector<Vector3> points;
    for (int i = 0; i < kPoints; ++i)
    {
        const float angle = -kTurn * i / kPoints;
        points.push_back({std::cos(angle) * floor, 0, std::sin(angle) * floor});
    }
    return {points, 0};
}

// Six of them behind the last row; the lamps look down on the middle.
constexpr int kMasts = 6;
constexpr float kMastHeight = 23, kMastAway = 23.5f, kLampsHeight = 2.5f, kLampsWidth = 5;

Station Mast(const Course& edge, int i)
{
    Station mast = edge.At(edge.Length() * (static_cast<float>(i) + 0.5f) / kMasts);
    mast.place = mast.At(-kMastAway);
    return mast;
}

void AddMasts(MeshBuilder& mesh, const Course& edge)
{
    constexpr float kThick = 0.35f, kLean = 0.9f; // m that the lamps' upper edge hangs back
    for (int i = 0; i < kMasts; ++i)
    {
        const Station mast = Mast(edge, i);
        AddBox(mesh, Ground::Steel, mast, {-kThick, -3}, {kThick, kMastHeight}, 2 * kThick);
        const auto corner = [&](float along, float height, float hangs, Vector2 texture) {
            return Corner{mast.At(kThick + 0.3f - hangs, height) + mast.forward * along, {}, texture};
        };
        constexpr float kHalf = kLampsWidth / 2, kTop = kMastHeight + kLampsHeight;
        const Corner a = corner(-kHalf, kTop, 0, {0, 0}), b = corner(kHalf, kTop, 0, {1, 0}),
                     c = corner(kHalf, kMastHeight, kLean, {1, 1}),
                     d = corner(-kHalf, kMastHeight, kLean, {0, 1});
        mesh.AddQuad(Ground::Lamps, a, b, c, d);
        mesh.AddQuad(Ground::Steel, d, c, b, a);
    }
}

// Light flares are seen from behind their place, which looks away from the middle.
std::vector<Stage::Mark> Marks(const Course& edge)
{
    std::vector<Stage::Mark> marks;
    for (int i = 0; i < kMasts; ++i)
    {
        const Station mast = Mast(edge, i);
        Station lamps = mast;
        lamps.place = mast.At(0.8f, kMastHeight + kLampsHeight / 2);
        lamps.forward = -mast.right;
        lamps.right = mast.forward;
        marks.push_back({"flood_" + std::to_string(i + 1), lamps});
    }
    return marks;
}

// A pool of mud with a wavy edge.
struct Mud
{
    Vector3 middle{15, 0, -13};
    float radius = 8;

    // How far a place lies inside its edge.
    float DepthAt(const Vector3& place) const
    {
        const Vector3 away = place - middle;
        const float angle = std::atan2(away.z, away.x);
        return radius * (1 + 0.12f * std::sin(3 * angle) + 0.08f * std::sin(5 * angle + 1)) - Length(away);
    }
};

// A mound with a sharp crest, off which one flies from both sides and lands on a slope.
namespace mound
{
constexpr Vector3 kMiddle{-14, 0, 12}, kAlong{0.8f, 0, 0.6f}, kAcross{0.6f, 0, -0.8f};
constexpr float kHeight = 1.5f, kHalfLength = 9, kHalfWidth = 4, kSides = 4;

float HeightAt(float x, float z)
{
    const Vector3 away = Vector3{x, 0, z} - kMiddle;
    const float along = std::abs(Dot(away, kAlong)), across = std::abs(Dot(away, kAcross));
    return kHeight * std::max(0.0f, 1 - along / kHalfLength) *
           (1 - Smooth(kHalfWidth, kHalfWidth + kSides, across));
}

// Painted boards along the crest, so that everybody sees where it goes up.
void AddCrest(MeshBuilder& mesh)
{
    constexpr float kWidth = 0.6f, kThick = 0.04f;
    const auto corner = [](float along, float across)
    {
        Vector3 place = kMiddle + kAlong * along + kAcross * across;
        place.y = HeightAt(place.x, place.z) + kThick;
        const GroundLook& look = LookOf(Ground::Kerb);
        return Corner{place, {}, {std::abs(along) / look.across, across / look.along}};
    };
    for (const float side : {-kWidth, kWidth})
    {
        const float low = std::min(side, 0.0f), high = std::max(side, 0.0f);
        mesh.AddQuad(Ground::Kerb, corner(low, kHalfWidth), corner(low, -kHalfWidth),
                     corner(high, -kHalfWidth), corner(high, kHalfWidth));
    }
}
} // namespace mound

// A triangle of the floor, cut where the mud begins.
void AddFloorTriangle(MeshBuilder& mesh, const Mud& mud, const std::array<Vector3, 3>& places)
{
    const auto add = [&mesh](Ground ground, std::span<const Vector3> polygon)
    {
        const float across = LookOf(ground).across;
        const auto corner = [&](size_t i) {
            return Corner{polygon[i], {}, {polygon[i].x / across, -polygon[i].z / across}};
        };
        for (size_t i = 2; i < polygon.size(); ++i)
            mesh.AddTriangle(ground, corner(0), corner(i - 1), corner(i));
    };
    std::vector<Vector3> inside, outside;
    for (int i = 0; i < 3; ++i)
    {
        const Vector3 &here = places[i], &next = places[(i + 1) % 3];
        const float depth = mud.DepthAt(here), nextDepth = mud.DepthAt(next);
        (depth > 0 ? inside : outside).push_back(here);
        if ((depth > 0) == (nextDepth > 0))
            continue;
        const Vector3 edge = here + (next - here) * (depth / (depth - nextDepth));
        inside.push_back(edge);
        outside.push_back(edge);
    }
    add(Ground::Mud, inside);
    add(Ground::Earth, outside);
}

// Squares of 2 m: on larger ones what was knocked over finds no rest. They end below the raised edge.
void AddFloor(MeshBuilder& mesh, float radius)
{
    constexpr float kSquare = 2.0f, kBelowEdge = 1.5f;
    const auto place = [](int column, int row)
    {
        const float x = static_cast<float>(column) * kSquare, z = static_cast<float>(row) * kSquare;
        return Vector3{x, mound::HeightAt(x, z), z};
    };
    const int half = static_cast<int>(std::ceil(radius / kSquare)) + 1;
    for (int row = -half; row < half; ++row)
        for (int column = -half; column < half; ++column)
        {
            const Vector3 a = place(column, row), b = place(column, row + 1), c = place(column + 1, row + 1),
                          d = place(column + 1, row);
            if (std::hypot(a.x + c.x, a.z + c.z) / 2 > radius + kBelowEdge)
                continue;
            AddFloorTriangle(mesh, Mud(), {a, b, c});
            AddFloorTriangle(mesh, Mud(), {a, c, d});
        }
    mound::AddCrest(mesh);
}

std::vector<Patch> Shape(const Arena& arena, const Course& edge)
{
    const std::vector<Station> stations = edge.Stations(4.4f);
    MeshBuilder mesh;
    AddFloor(mesh, arena.floor);

    // Outwards is to the left: the raised edge, the boards, the people, and a wall behind the last row.
    Sweep(mesh, stations, {Ground::Earth, {-4, 0.7f}, {0, 0}});
    Sweep(mesh, stations, {Ground::Earth, {-8, 2.4f}, {-4, 0.7f}});
    Sweep(mesh, stations, {Ground::Boards, {-8, 3.9f}, {-8, 2.4f}});
    Sweep(mesh, stations, {Ground::Wall, {-9, 3.9f}, {-8, 3.9f}});
    Sweep(mesh, stations, {Ground::Crowd, {-21, 11}, {-9, 3.9f}});
    Sweep(mesh, stations, {Ground::Wall, {-21, 12.2f}, {-21, 11}});
    Sweep(mesh, stations, {Ground::Wall, {-21.5f, 12.2f}, {-21, 12.2f}});
    Sweep(mesh, stations, {Ground::Wall, {-21.5f, -2}, {-21.5f, 12.2f}});

    AddMasts(mesh, edge);
    const Land land{.course = edge, .corridor = 22, .side = arena.land, .seed = arena.seed};
    AddLand(mesh, land);
    AddPines(mesh, land, 48);
    return mesh.Cut();
}

// Eight places in a ring, all facing the middle.
std::vector<Station> Grid(float radius)
{
    std::vector<Station> places;
    for (int i = 0; i < 8; ++i)
    {
        const float angle = kTurn * static_cast<float>(i) / 8;
        const Vector3 away{std::cos(angle), 0, std::sin(angle)};
        Station station;
        station.place = away * radius;
        station.forward = -away;
        station.up = {0, 1, 0};
        station.right = Cross(station.up, station.forward);
        places.push_back(station);
    }
    return places;
}
} // namespace

Stage MakeArena(const Arena& arena)
{
    const Course edge = Edge(arena.floor);
    return {.folder = arena.folder,
            .line = edge,
            .isCircuit = false,
            .driversLeft = -8, // at the foot of the boards
            .driversRight = arena.floor - 6,
            .grid = Grid(arena.floor - 8),
            .worldHalf = arena.land / 2,
            .room = Stage::Room{{-arena.floor, -1, -arena.floor}, {arena.floor, 3, arena.floor}},
            .marks = Marks(edge),
            .sounds = {{{}, arena.floor + 8, 2}},
            .shape = [arena, edge] { return Shape(arena, edge); }};
}
