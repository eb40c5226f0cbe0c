// Games that count what the driver flies through.
#include "core/format_text.h"
#include "shapes/stalls.h"

#include <array>
#include <cmath>
#include <numbers>

namespace
{
using namespace sight_pictures;
constexpr float kTurn = 2 * std::numbers::pi_v<float>;

// A tube around the z axis, or lying on the ground.
void AddHoop(const SightMesh& mesh, const SightPicture& ink, float radius, float thick)
{
    constexpr int kSides = 24;
    constexpr float kOverlap = 0.01f; // rad: its ends overlap and face the same way
    std::vector<SightMesh::Knot> knots;
    const auto add = [&](float angle) {
        knots.push_back({{radius * std::cos(angle), radius * std::sin(angle), 0}, thick / 2, thick / 2});
    };
    add(-kOverlap);
    for (int i = 0; i <= kSides; ++i)
        add(kTurn * static_cast<float>(i) / kSides);
    add(kTurn + kOverlap);
    mesh.AddTube(ink, knots, {0, 0, 1}, 6);
}

// Flames leaning in the wind, with hotter ones inside.
void AddFlames(const SightMesh& mesh, float radius)
{
    constexpr int kFlames = 22;
    const struct
    {
        float size;
        SightPicture ink;
        float out;
    } layers[] = {{1.0f, kRed, 0.0f}, {0.65f, kOrange, 0.06f}, {0.36f, kLemon, 0.1f}};
    for (int i = 0; i < kFlames; ++i)
    {
        const float angle = kTurn * static_cast<float>(i) / kFlames,
                    high = 1.2f + 0.9f * static_cast<float>(i * 7 % 5) / 4,
                    lean = 0.15f + 0.1f * static_cast<float>(i * 3 % 4);
        const Vector3 foot{radius * std::cos(angle), radius * std::sin(angle), 0};
        for (const auto& layer : layers)
            for (const float side : {-1.0f, 1.0f}) // from both sides
            {
                const auto at = [&](float x, float y)
                {
                    return foot + Vector3{side * 0.36f * layer.size * x + lean * layer.size * y * y,
                                          high * layer.size * y, side * layer.out};
                };
                // Half its width at these heights, from the base to the tip.
                constexpr std::array<Vector2, 5> kTongue{
                    {{0.6f, -0.12f}, {1, 0.16f}, {0.66f, 0.46f}, {0.27f, 0.74f}, {0, 1}}};
                for (size_t k = 1; k < kTongue.size(); ++k)
                {
                    const auto& [below, low] = kTongue[k - 1];
                    const auto& [above, up] = kTongue[k];
                    mesh.AddFace(layer.ink.Lit(), at(above, up), at(-above, up), at(-below, low),
                                 at(below, low));
                }
            }
    }
}
} // namespace

namespace stalls
{
void HighJump(Stall& stall)
{
    constexpr float kAhead = 70, kHalf = 8, kFoot = -1, kHeight = 90, kBand = 10;
    stall.AddTarget("dummy_highjump_topleft", {-kHalf, kFoot + kHeight, kAhead});
    stall.AddTarget("dummy_highjump_bottomright", {kHalf, kFoot, kAhead});
    stall.AddGoalView("highJump", {75, 42, 0}, {0, 37, kAhead});
    const SightMesh solids = stall.Solids(), over = stall.Over();
    for (int i = 0; i < 9; ++i)
    {
        const float low = kFoot + kBand * static_cast<float>(i), high = low + kBand;
        for (const float x : {-kHalf, kHalf})
        {
            solids.AddBeam(i % 2 == 0 ? kRed : kWhite, {x, low, kAhead}, {x, high, kAhead}, 1.2f);
            stall.AddNumber(10 * (i + 1), {x * 1.35f, high, kAhead}, 2.4f);
        }
        over.AddBeam(i % 3 == 2 ? kYellow : kPaper, {-kHalf, high, kAhead}, {kHalf, high, kAhead}, 0.3f);
    }
    // Clouds for those who get that far.
    for (const auto& [x, y, size] :
         {Vector3{-13, 3, 3.4f}, {-9.5f, 1, 4.2f}, {-5.5f, 2, 3}, {13, 2, 4}, {9, 0, 3}, {16.5f, 0.5f, 2.8f}})
        over.At({x, kFoot + kHeight + y, kAhead + 2})
            .AddRound(kWhite.Lit(),
                      std::array<SightMesh::Ring, 5>{{{0, -0.6f * size},
                                                      {0.8f * size, -0.4f * size},
                                                      {size, 0},
                                                      {0.7f * size, 0.6f * size},
                                                      {0, 0.85f * size}}},
                      10);
    // A soft landing.
    solids.AddBox(kBlue, {-14, kFoot - 0.5f, kAhead + 6}, {14, kFoot + 1.4f, kAhead + 40});
    for (const float x : {-14.0f, 12.6f})
        solids.AddBox(kYellow, {x, kFoot - 0.5f, kAhead + 6}, {x + 1.4f, kFoot + 1.45f, kAhead + 40});
    stall.AddStand(26, 50, 86);
    stall.AddStand(-26, 50, 86);
}

void RingOfFire(Stall& stall)
{
    constexpr float kRadius = 4;
    constexpr std::array<Vector3, 10> kRings{{{0, 20.2f, 14},
                                              {2.6f, 25.2f, 23},
                                              {3.9f, 29, 32},
                                              {3.5f, 31.7f, 42},
                                              {1.4f, 33, 51},
                                              {-1.4f, 33.1f, 60},
                                              {-3.5f, 31.8f, 69},
                                              {-3.9f, 29.1f, 78},
                                              {-2.6f, 24.9f, 88},
                                              {0, 19.2f, 97}}};
    for (size_t i = 0; i < kRings.size(); ++i)
    {
        const char letter = static_cast<char>('a' + i);
        const Vector3 middle = kRings[i] + Vector3{0, stall.water, 0};
        stall.AddTarget(FormatText("dummy_ring%c_center", letter), middle, {0, 0, 1});
        stall.AddTarget(FormatText("dummy_ring%c_edge", letter), middle + Vector3{0, kRadius, 0}, {0, 0, 1});
        stall.AddMark(FormatText("blaze_%c", letter), middle, {0, 0, 1});
        const SightMesh ring = stall.Over().At(middle);
        AddHoop(ring, kBlack, kRadius + 0.2f, 0.45f);
        AddFlames(ring, kRadius + 0.3f);
        // Two masts in the water support each hoop.
        for (const float side : {-1.0f, 1.0f})
            stall.Over().AddBeam(kIron, {side * 12, stall.water - 3, middle.z},
                                 middle + Vector3{side * (kRadius + 0.3f), 0, 0}, 0.35f);
    }
    stall.AddStand(28, 30, 80);
}

void FieldGoal(Stall& stall)
{
    constexpr float kGround = -1, kGoal = 75, kHalf = 8, kBar = kGround + 3, kTop = 22, kBack = 10;
    stall.AddTarget("dummy_fieldgoal_left", {-kHalf, kBar, kGoal});
    stall.AddTarget("dummy_fieldgoal_right", {kHalf, kBar, kGoal});
    stall.AddTarget("dummy_fieldgoal_left_back", {-kHalf, kBar, kGoal + kBack});
    stall.AddTarget("dummy_fieldgoal_right_back", {kHalf, kBar, kGoal + kBack});
    stall.AddGoalView("fieldGoal", {8, 4, 100}, {0, 4, kGoal});
    const SightMesh solids = stall.Solids();
    for (const float x : {-kHalf, kHalf})
    {
        solids.AddBeam(kYellow, {x, kBar, kGoal}, {x, kTop, kGoal}, 0.6f);
        stall.Over().AddSign(kRed, {x + 0.9f, kTop - 0.5f, kGoal}, 1.8f, 0.9f);
    }
    solids.AddBeam(kYellow, {-kHalf, kBar, kGoal}, {kHalf, kBar, kGoal}, 0.6f);
    solids.AddBeam(kYellow, {0, kGround - 1, kGoal + 2}, {0, kBar, kGoal}, 0.8f);
    for (int i = 0; i <= 7; ++i)
    {
        const float z = 30 + 6.5f * static_cast<float>(i);
        stall.AddLine(kPaper, {-16, z}, {16, z}, kGround, 0.4f);
        if (i % 2 == 0)
            stall.AddNumber(10 * (7 - i), {-19 + static_cast<float>(i), kGround + 1.2f, z}, 1.4f);
    }
    for (const float x : {-16.0f, 16.0f})
        stall.AddLine(kPaper, {x, 26}, {x, 100}, kGround, 0.6f);

    // Padded players on sledges that slide to and fro. The game moves all parts of one together.
    constexpr int kRows = 16;
    for (int row = 0; row < kRows; ++row)
    {
        const int number = row + 1;
        const float z = 30 + 2.2f * static_cast<float>(row);
        stall.AddTarget(FormatText("dummy_puppet_left_%02d", number), {-9, kGround, z});
        stall.AddTarget(FormatText("dummy_puppet_right_%02d", number), {9, kGround, z});
        const Vector3 foot{row % 2 == 0 ? -4.0f : 4.0f, kGround, z};
        stall.Put("TrainingPuppet", FormatText("dyn_training_puppet_%02d", number),
                  foot + Vector3{0, 1.9f, 0});
        stall.Put("SledgeFrame", FormatText("dyn_sledge_parta_%02d", number), foot + Vector3{0, 0.32f, 0});
        for (const int side : {0, 1})
        {
            const float x = side == 0 ? -0.62f : 0.62f;
            stall.Put("SledgeRunner", FormatText("dyn_sledge_partb_%02d", 2 * number - 1 + side),
                      foot + Vector3{x, 0.13f, 0});
            stall.Put("SledgePad", FormatText("dyn_sledge_partc_%02d", 2 * number - 1 + side),
                      foot + Vector3{0.5f * x, 0.5f, -0.3f});
        }
    }
    stall.AddStand(21, 40, 76);
}

void Basketball(Stall& stall)
{
    // In the order of their letters: position, forward direction and radius.
    struct Hoop
    {
        char letter;
        float x, ahead, radius;
    };
    constexpr Hoop kHoops[] = {{'a', 0, 42, 2},        {'b', -11, 50, 2.6f},   {'b', 11, 50, 2.6f},
                               {'c', -14, 88, 3},      {'c', 14, 88, 3},       {'d', 0, 48.5f, 2.8f},
                               {'e', -8, 58, 3.8f},    {'e', 8, 58, 3.8f},     {'f', -13.5f, 70, 4.1f},
                               {'f', 13.5f, 70, 4.1f}, {'g', -7.5f, 76, 4.2f}, {'g', 7.5f, 76, 4.2f},
                               {'h', 0, 71.7f, 2.8f},  {'h', 0, 77.4f, 2.8f},  {'h', 0, 83.1f, 2.8f},
                               {'i', 0, 54.6f, 2.8f},  {'i', 0, 66, 2.8f},     {'j', 0, 60.3f, 2.8f}};
    constexpr float kFloor = -2, kHoopHeight = 2, kHalf = 20, kDitch = 25, kEnd = 116, kDeep = -8;

    // A court in the sky, with a ditch in front.
    stall.AddPit(Ground::Parquet, {{-kHalf, kDitch}, {kHalf, kEnd}}, kFloor,
                 {kFloor, kFloor + 1.1f, kFloor + 1.1f});
    stall.AddPit(Ground::Earth, {{-kHalf, 0}, {kHalf, kDitch}}, kDeep, {0, kFloor, kFloor + 1.1f});
    const SightMesh solids = stall.Solids();
    // Boards around it, slightly outside its own walls.
    constexpr float kOut = kHalf + 0.1f, kThick = 0.4f, kSlab = 1.5f;
    const auto addShell = [&solids](float from, float to, float low)
    {
        for (const float x : {-kOut - kThick, kOut})
            solids.AddBox(kRedBoards, {x, low, from}, {x + kThick, kFloor + 1.2f, to});
        solids.AddFace(kBoards, {kOut, low, from}, {kOut, low, to}, {-kOut, low, to}, {-kOut, low, from});
    };
    addShell(0, kDitch, kDeep - 0.5f);
    addShell(kDitch, kEnd, kFloor - kSlab);
    const auto addEnd = [&solids](float z, float low, float high) {
        solids.AddBox(kRedBoards, {-kOut, low, z}, {kOut, high, z + kThick});
    };
    addEnd(-0.5f, kDeep - 0.5f, -0.2f);
    addEnd(kDitch + 0.1f, kDeep - 0.5f, kFloor - 0.1f);
    addEnd(kEnd + 0.1f, kFloor - kSlab, kFloor + 1.2f);
    const std::array<Vector3, 5> pillars{{{0, kDeep, 12},
                                          {0, kFloor - 1, 37},
                                          {0, kFloor - 1, 62},
                                          {0, kFloor - 1, 87},
                                          {0, kFloor - 1, 112}}};
    stall.AddTrestle(pillars, kHalf - 2);

    std::array<int, 10> count{};
    for (const auto& [letter, x, ahead, radius] : kHoops)
    {
        const int kind = letter - 'a', number = ++count[static_cast<size_t>(kind)];
        const Vector3 middle{x, kHoopHeight, ahead};
        stall.AddTarget(FormatText("dummy_basket_center_%c_%02d", letter, number), middle);
        stall.AddTarget(FormatText("dummy_basket_edge_%c_%02d", letter, number),
                        middle + Vector3{radius, 0, 0});
        stall.Put("HoopBoard:" + std::to_string(10 - kind),
                  FormatText("dyn_basketball_%c_%02d", letter, number), {x, kFloor + 0.1f, ahead});
        AddHoop(stall.Over().At(middle, {kQuarterTurn, 0, 0}), kOrange, radius, 0.22f);
        // Its net, and the pole behind it.
        stall.Over().At(middle).AddNetBag(radius, 0.65f * radius, 1.4f);
        stall.Over().AddBeam(kIron, {x, kFloor, ahead + radius}, {x, kHoopHeight, ahead + radius}, 0.2f);
    }
    for (const float z : {kDitch + 1, kEnd - 1})
        stall.AddLine(kPaper, {-kHalf + 1, z}, {kHalf - 1, z}, kFloor, 0.3f);
    for (const float x : {-kHalf + 1, kHalf - 1})
        stall.AddLine(kPaper, {x, kDitch + 1}, {x, kEnd - 1}, kFloor, 0.3f);
}

void Soccer(Stall& stall)
{
    constexpr float kGround = -1, kGoal = 95, kHalf = 14, kTop = kGround + 9, kDeep = 7, kLine = kGoal - 1,
                    kReach = 12.5f;
    stall.AddTarget("dummy_soccer_top_left", {-kHalf, kTop, kGoal});
    stall.AddTarget("dummy_soccer_top_right", {kHalf, kTop, kGoal});
    stall.AddTarget("dummy_soccer_bottom_left", {-kHalf, kGround, kGoal});
    stall.AddTarget("dummy_soccer_bottom_right", {kHalf, kGround, kGoal});
    stall.AddTarget("dummy_soccer_left_back", {-kHalf, kTop, kGoal + kDeep});
    stall.AddTarget("dummy_soccer_right_back", {kHalf, kTop, kGoal + kDeep});
    stall.AddTarget("dummy_goalkeeper_left", {-kReach, kGround, kLine});
    stall.AddTarget("dummy_goalkeeper_right", {kReach, kGround, kLine});
    // From behind the net, next to the corner that was hit.
    const float beside = kHalf + 2;
    for (const auto& [number, x, y] : {std::tuple{0, -beside, kTop},
                                       {1, beside, kTop},
                                       {2, -beside, kGround + 2},
                                       {3, beside, kGround + 2}})
        stall.AddGoalView(FormatText("soccer%d", number), {x, y, kGoal + 12}, {0, 3, kGoal + 0.8f * kDeep});

    const SightMesh solids = stall.Solids();
    for (const float x : {-kHalf - 0.3f, kHalf + 0.3f})
    {
        solids.AddBeam(kWhite, {x, kGround - 1, kGoal}, {x, kTop + 0.3f, kGoal}, 0.6f);
        solids.AddBeam(kSteel, {x, kGround, kGoal + kDeep}, {x, kTop - 3, kGoal + kDeep}, 0.3f);
        solids.AddBeam(kSteel, {x, kTop, kGoal}, {x, kTop - 3, kGoal + kDeep}, 0.3f);
    }
    solids.AddBeam(kWhite, {-kHalf - 0.3f, kTop + 0.3f, kGoal}, {kHalf + 0.3f, kTop + 0.3f, kGoal}, 0.6f);
    const SightMesh net = stall.Over();
    net.AddNet({-kHalf, kGround, kGoal + kDeep}, {2 * kHalf, 0, 0}, {0, 7, 0});
    // Boards stop the scorers. The camera behind them sees through.
    constexpr int kInsurance = 0;
    stall.AddBillboard(kInsurance, {-kHalf, kGround - 1, kGoal + kDeep + 0.3f},
                       {kHalf, kGround - 1, kGoal + kDeep + 0.3f}, 8);
    net.AddNet({-kHalf, kTop - 2, kGoal + kDeep}, {2 * kHalf, 0, 0}, {0, 2, -kDeep});
    for (const float x : {-kHalf, kHalf})
        net.AddNet({x, kGround, kGoal}, {0, 0, kDeep}, {0, 7, 0});
    for (const float x : {-22.0f, 22.0f})
        stall.AddLine(kPaper, {x, kGoal}, {x, kGoal - 30}, kGround);
    stall.AddLine(kPaper, {-22, kGoal - 30}, {22, kGoal - 30}, kGround);
    stall.AddLine(kPaper, {-30, kGoal}, {30, kGoal}, kGround);
    stall.AddRing(kPaper, {0, kGround, 40}, 8, 7.5f);

    // The goalkeeper, head first: the game moves all the parts together.
    struct Limb
    {
        const char *kind, *name;
        float x, y;
    };
    constexpr Limb kKeeper[] = {
        {"KeeperHead", "dyn_doll_head_00", 0, 3.86f},       {"KeeperTorso", "dyn_doll_torso_00", 0, 2.3f},
        {"KeeperArm", "dyn_doll_arm_00", -0.93f, 2.55f},    {"KeeperArm", "dyn_doll_arm_01", 0.93f, 2.55f},
        {"KeeperHand", "dyn_doll_hand_00", -0.95f, 3.27f},  {"KeeperHand", "dyn_doll_hand_01", 0.95f, 3.27f},
        {"KeeperThumb", "dyn_doll_thumb_00", -0.62f, 3.1f}, {"KeeperThumb", "dyn_doll_thumb_01", 0.62f, 3.1f},
        {"KeeperLeg", "dyn_doll_leg_00", -0.38f, 0.88f},    {"KeeperLeg", "dyn_doll_leg_01", 0.38f, 0.88f},
        {"KeeperFoot", "dyn_doll_feet_00", -0.4f, 0.17f},   {"KeeperFoot", "dyn_doll_feet_01", 0.4f, 0.17f}};
    for (const auto& [kind, name, x, y] : kKeeper)
        stall.Put(kind, name, {x, kGround + y, kLine});
    stall.AddStand(33, 50, 90);
}
} // namespace stalls
