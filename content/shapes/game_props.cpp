#include "shapes/game_props.h"

#include <array>
#include <cmath>
#include <numbers>

namespace
{
using namespace game_pictures;
using Ring = PropMesh::Ring;

// With a handle in the player's colour.
PropMesh CurlingStone(int player)
{
    PropMesh mesh({0.8f, 0.45f, 0.8f});
    mesh.AddRound(
        kGranite,
        std::array<Ring, 6>{
            {{0.5f, -0.45f}, {0.74f, -0.3f}, {0.8f, -0.1f}, {0.74f, 0.1f}, {0.5f, 0.18f}, {0, 0.18f}}},
        16);
    mesh.AddRound(Ink(player), std::array<Ring, 3>{{{0.52f, 0.17f}, {0.46f, 0.24f}, {0, 0.24f}}}, 16);
    mesh.AddBox(Ink(player), {-0.25f, 0.3f, 0}, {0.07f, 0.15f, 0.07f});
    mesh.AddBox(Ink(player), {0.05f, 0.39f, 0}, {0.37f, 0.06f, 0.07f});
    return mesh;
}

constexpr float kHalfSector = std::numbers::pi_v<float> / 20, kGap = 0.04f; // between the fields

// A sector of a ring. Its y axis runs through the origin below it.
PropMesh DartField(const DartRing& ring, const PropPicture& picture)
{
    constexpr float kThick = 0.2f;
    const float inner = ring.inner + kGap, outer = ring.outer - kGap, wide = std::sin(kHalfSector) * 0.99f,
                low = inner * std::cos(kHalfSector), middle = MiddleOf(ring);
    PropMesh mesh({outer * wide, (outer - low) / 2, kThick});
    const float shoulder = outer * std::cos(kHalfSector) - middle;
    const std::array<Vector2, 6> corners{{{-inner * wide, low - middle},
                                          {-outer * wide, shoulder},
                                          {0, outer - middle},
                                          {outer * wide, shoulder},
                                          {inner * wide, low - middle},
                                          {0, inner - middle}}};
    // The inner edge is concave, so each half is a separate polygon.
    for (const std::array<size_t, 4>& half : {std::array<size_t, 4>{5, 0, 1, 2}, {5, 2, 3, 4}})
    {
        const std::array<Vector2, 4> plate{corners[half[0]], corners[half[1]], corners[half[2]],
                                           corners[half[3]]};
        for (const float z : {-kThick, kThick})
            mesh.AddPlate(picture, plate, z);
    }
    return mesh;
}

PropMesh DartBull()
{
    constexpr float kInner = kDartBull / 2, kThick = 0.25f;
    PropMesh mesh({kDartBull, kDartBull, kThick});
    for (const auto& [radius, z, picture] :
         {std::tuple{kDartBull, kThick - 0.02f, kGreen}, {kInner, kThick, kRed}})
    {
        std::array<Vector2, 20> circle;
        for (size_t i = 0; i < circle.size(); ++i)
        {
            const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / circle.size();
            circle[i] = {radius * std::cos(angle), radius * std::sin(angle)};
        }
        for (const float side : {-z, z})
            mesh.AddPlate(picture, circle, side);
    }
    return mesh;
}

// Stands upright along its z axis and faces its y axis.
PropMesh Card(const PropPicture& face)
{
    constexpr Vector3 kHalf{1.7f, 0.06f, 2.3f};
    PropMesh mesh(kHalf);
    mesh.AddBox(face, {0, kHalf.y / 2, 0}, {kHalf.x, kHalf.y / 2, kHalf.z});
    mesh.AddBox(kCardBack, {0, -kHalf.y / 2, 0}, {kHalf.x, kHalf.y / 2, kHalf.z});
    return mesh;
}

// On the floor below a hoop: its points, or a sign that it has been used.
PropMesh HoopBoard(int points)
{
    const float half = 1.2f + 0.12f * static_cast<float>(10 - points);
    constexpr float kThick = 0.04f;
    PropMesh mesh({half, 2 * kThick, half});
    mesh.AddBox(HoopNumber(points), {0, kThick, 0}, {half, kThick, half});
    mesh.AddBox(kHoopUsed, {0, -kThick, 0}, {half, kThick, half});
    return mesh;
}

// Upright along its x axis.
PropMesh BowlingPin()
{
    constexpr float kHalf = 1, kThick = 0.25f;
    PropMesh mesh({kHalf, kThick, kThick});
    mesh.AddRound(kWhite,
                  std::array<Ring, 9>{{{0.13f, -1},
                                       {0.2f, -0.75f},
                                       {kThick, -0.4f},
                                       {0.21f, 0},
                                       {0.11f, 0.38f},
                                       {0.1f, 0.5f},
                                       {0.145f, 0.72f},
                                       {0.12f, 0.9f},
                                       {0, 1}}},
                  12);
    for (const float height : {0.33f, 0.47f})
        mesh.AddRound(kRed, std::array<Ring, 2>{{{0.135f, height}, {0.12f, height + 0.07f}}}, 12);
    Matrix4 turn;
    MatrixRotationZ(turn, -std::numbers::pi_v<float> / 2);
    mesh.Turn(turn);
    return mesh;
}

PropMesh Pane()
{
    constexpr float kWide = 1.8f, kHigh = 1.2f, kFrame = 0.06f;
    PropMesh mesh({kWide, kHigh, kFrame});
    mesh.AddBox(kPane, {}, {kWide, kHigh, kFrame / 2});
    for (const float side : {-1.0f, 1.0f})
    {
        mesh.AddBox(kWood, {side * (kWide - kFrame), 0, 0}, {kFrame, kHigh, kFrame});
        mesh.AddBox(kWood, {0, side * (kHigh - kFrame), 0}, {kWide, kFrame, kFrame});
    }
    return mesh;
}

// A padded dummy on a pole, which has been tackled before.
PropMesh TrainingPuppet()
{
    PropMesh mesh({0.75f, 1.5f, 0.45f});
    mesh.AddRound(kTargetDummy,
                  std::array<Ring, 4>{{{0.25f, -1.0f}, {0.45f, -0.7f}, {0.45f, 0.5f}, {0.2f, 0.75f}}});
    mesh.AddRound(
        kSkin, std::array<Ring, 5>{{{0.15f, 0.7f}, {0.3f, 0.95f}, {0.32f, 1.15f}, {0.22f, 1.4f}, {0, 1.5f}}});
    mesh.AddRound(kRed, std::array<Ring, 3>{{{0.35f, 1.15f}, {0.26f, 1.42f}, {0, 1.5f}}});
    mesh.AddRound(kBlack, std::array<Ring, 2>{{{0.08f, -1.5f}, {0.08f, -1}}}, 8);
    mesh.AddBox(kCream, {0, 0.3f, 0}, {0.75f, 0.13f, 0.13f});
    return mesh;
}

PropMesh Part(const PropPicture& picture, const Vector3& half)
{
    PropMesh mesh(half);
    mesh.AddBox(picture, {}, half);
    return mesh;
}
} // namespace

float MiddleOf(const DartRing& ring)
{
    return ((ring.inner + kGap) * std::cos(kHalfSector) + ring.outer - kGap) / 2;
}

std::map<std::string, PropMesh> GameProps()
{
    std::map<std::string, PropMesh> props;
    const auto add = [&props](const std::string& kind, const PropMesh& mesh) { props.emplace(kind, mesh); };
    for (int player = 0; player < 8; ++player)
        add("CurlingStone:" + std::to_string(player), CurlingStone(player));
    for (const DartRing& ring : kDartRings)
    {
        const bool isNarrow = ring.outer - ring.inner < 2;
        add(std::string(ring.kind) + ":0", DartField(ring, isNarrow ? kRed : kBlack));
        add(std::string(ring.kind) + ":1", DartField(ring, isNarrow ? kGreen : kCream));
    }
    add("DartBull", DartBull());
    for (int suit = 0; suit < 4; ++suit)
        for (int rank = 0; rank < 13; ++rank)
            add(std::string("Card:") + kSuits[suit] + "_" + kRanks[rank],
                Card(game_pictures::Card(suit, rank)));
    add("Card:joker", Card(kJoker));
    for (int points = 1; points <= 10; ++points)
        add("HoopBoard:" + std::to_string(points), HoopBoard(points));
    add("BowlingPin", BowlingPin());
    for (const char* kind : {"Pane500", "Pane501", "Pane502", "Pane503", "Pane504"})
        add(kind, Pane());
    add("TrainingPuppet", TrainingPuppet());
    add("SledgeFrame", Part(kWood, {0.7f, 0.06f, 0.5f}));
    add("SledgeRunner", Part(kRed, {0.06f, 0.08f, 0.7f}));
    add("SledgePad", Part(kBlack, {0.16f, 0.1f, 0.16f}));
    add("KeeperHead", Part(kFace, {0.6f, 0.62f, 0.4f}));
    add("KeeperTorso", Part(kShirt, {0.72f, 0.85f, 0.35f}));
    add("KeeperArm", Part(kGreen, {0.16f, 0.42f, 0.18f}));
    add("KeeperHand", Part(kCream, {0.24f, 0.26f, 0.16f}));
    add("KeeperThumb", Part(kCream, {0.07f, 0.12f, 0.08f}));
    add("KeeperLeg", Part(kBlack, {0.24f, 0.55f, 0.25f}));
    add("KeeperFoot", Part(kRed, {0.26f, 0.16f, 0.4f}));
    return props;
}
