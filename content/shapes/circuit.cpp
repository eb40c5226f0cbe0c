#include "shapes/circuit.h"

namespace
{
constexpr float kSpacing = 2.5f; // m: tight bends show no corners

// Kerbs lie where drivers cut, which is in bends.
constexpr float kKerbBelow = 90.0f, kKerbWidth = 1.2f;

// Closes the kerb across the road, to both sides: seen from the front and from behind.
void AddKerbEnd(MeshBuilder& mesh, const Station& end, float inner, float top, float outer, float height)
{
    for (const float side : {-1.0f, 1.0f})
    {
        const Corner a{end.At(side * inner), {}, {0, 0}}, b{end.At(side * top, height), {}, {1, 0}},
            c{end.At(side * outer, -0.02f), {}, {1, 0.1f}};
        mesh.AddTriangle(Ground::Kerb, a, b, c);
        mesh.AddTriangle(Ground::Kerb, c, b, a);
    }
}

void AddKerbs(MeshBuilder& mesh, const Circuit& circuit, const Course& line,
              std::span<const Station> stations)
{
    constexpr float kHeight = 0.08f;
    const float inner = circuit.halfWidth, outer = inner + kKerbWidth;
    size_t first = 0;
    for (size_t i = 1; i < stations.size(); ++i)
    {
        const bool isBend = line.RadiusAt(stations[i - 1].distance) < kKerbBelow;
        const bool goesOn =
            i + 1 < stations.size() && (line.RadiusAt(stations[i].distance) < kKerbBelow) == isBend;
        if (goesOn)
            continue;
        const Ground ground = isBend ? Ground::Kerb : Ground::Grass;
        const float height = isBend ? kHeight : 0.0f;
        const std::span<const Station> part = stations.subspan(first, i - first + 1);
        Sweep(mesh, part, {ground, {inner, 0}, {outer, height}});
        Sweep(mesh, part, {ground, {-outer, height}, {-inner, 0}});
        if (isBend)
        {
            // Down to the grass again, so that nobody sees under it or trips over it.
            constexpr float kSlope = 0.4f, kSunk = -0.02f;
            Sweep(mesh, part, {ground, {outer, height}, {outer + kSlope, kSunk}});
            Sweep(mesh, part, {ground, {-outer - kSlope, kSunk}, {-outer, height}});
            for (const Station& end : {part.front(), part.back()})
                AddKerbEnd(mesh, end, inner, outer, outer + kSlope, height);
        }
        first = i;
    }
}

// The people who came for the start, to the right of the line.
constexpr float kStandBefore = 45, kStandBehind = 30;

void AddStand(MeshBuilder& mesh, const Circuit& circuit, std::span<const Station> stations)
{
    std::vector<Station> part;
    for (const Station& station : stations)
        if (station.distance > circuit.finish - kStandBefore &&
            station.distance < circuit.finish + kStandBehind)
            part.push_back(station);
    const float front = circuit.wall + 2, back = front + 9;
    Sweep(mesh, part, {Ground::Boards, {front, -1.5f}, {front, 1.6f}});
    Sweep(mesh, part, {Ground::Crowd, {front, 1.6f}, {back, 7}});
    Sweep(mesh, part, {Ground::Wall, {back, 7}, {back, -2}});
    for (const Station& end : {part.front(), part.back()})
        AddBox(mesh, Ground::Steel, end, {front, -2}, {back, 1.5f}, 0.4f);
}

std::vector<Patch> Shape(const Circuit& circuit, const Course& line)
{
    const std::vector<Station> stations = line.Stations(kSpacing);
    MeshBuilder mesh;
    Sweep(mesh, stations, {Ground::Road, {-circuit.halfWidth, 0}, {circuit.halfWidth, 0}});
    AddKerbs(mesh, circuit, line, stations);
    constexpr float kWallTop = 1.1f, kWallWidth = 0.4f;
    const float verge = circuit.halfWidth + kKerbWidth, wall = circuit.wall, behind = wall + kWallWidth,
                bank = wall + 6;
    Sweep(mesh, stations, {Ground::Grass, {verge, 0}, {wall, -0.1f}});
    Sweep(mesh, stations, {Ground::Grass, {-wall, -0.1f}, {-verge, 0}});

    // Sponsors face the drivers; behind them is concrete, and the bank runs into the land.
    Sweep(mesh, stations, {Ground::Boards, {wall, -0.1f}, {wall, kWallTop}});
    Sweep(mesh, stations, {Ground::Wall, {wall, kWallTop}, {behind, kWallTop}});
    Sweep(mesh, stations, {Ground::Wall, {behind, kWallTop}, {behind, -0.3f}});
    Sweep(mesh, stations, {Ground::Boards, {-wall, kWallTop}, {-wall, -0.1f}});
    Sweep(mesh, stations, {Ground::Wall, {-behind, kWallTop}, {-wall, kWallTop}});
    Sweep(mesh, stations, {Ground::Wall, {-behind, -0.3f}, {-behind, kWallTop}});
    Sweep(mesh, stations, {Ground::Grass, {behind, -0.2f}, {bank, -1.4f}});
    Sweep(mesh, stations, {Ground::Grass, {-bank, -1.4f}, {-behind, -0.2f}});

    const Land land{
        .course = line, .corridor = bank, .side = circuit.land, .seed = circuit.seed, .lakes = circuit.lakes};
    AddLand(mesh, land);
    AddPines(mesh, land, bank + 4);
    const auto hasRoom = [&circuit](float distance, float side)
    {
        // The stand keeps the right side free, and from the grid one looks over the land on the left.
        constexpr float kAround = 20, kView = 35;
        const float ahead = distance - circuit.finish;
        return side > 0 ? ahead < -kStandBefore - kAround || ahead > kStandBehind + kAround
                        : ahead < -kView || ahead > 0;
    };
    AddPinesBesideRoad(mesh, land, bank + 2, hasRoom);
    AddStand(mesh, circuit, stations);
    AddFinishArch(mesh, line.At(circuit.finish), circuit.halfWidth + 2);
    return mesh.Cut();
}

// All that depends on the direction of driving takes its line, and where on it the finish lies.
std::vector<Station> Grid(const Course& line, float finish)
{
    std::vector<Station> places;
    for (int i = 0; i < 8; ++i)
    {
        // Two by two, one of each pair half a length behind.
        Station station =
            line.At(finish - 8.0f - 8.0f * static_cast<float>(i / 2) - 3.0f * static_cast<float>(i % 2));
        station.place = station.At(i % 2 == 0 ? -2.4f : 2.4f);
        places.push_back(station);
    }
    return places;
}

std::vector<Station> Gates(const Course& line, float finish)
{
    std::vector<Station> gates;
    for (int i = 1; i <= 4; ++i)
        gates.push_back(line.At(finish + line.Length() * static_cast<float>(i % 4) / 4));
    return gates;
}

// Lamps that run along the top of the arch.
std::vector<Stage::Mark> Marks(const Circuit& circuit, const Course& line)
{
    constexpr int kLamps = 8;
    constexpr float kHeight = 7.7f;
    std::vector<Stage::Mark> marks;
    for (int i = 0; i < kLamps; ++i)
    {
        Station lamp = line.At(circuit.finish);
        const float share = (static_cast<float>(i) + 0.5f) / kLamps * 2 - 1;
        lamp.place = lamp.At(share * (circuit.halfWidth + 1.5f), kHeight);
        marks.push_back({"beacon_#" + std::to_string(i + 1), lamp});
    }
    return marks;
}

// The stand throws sounds back, and the arch is heard as one drives through it.
std::vector<Stage::Sound> Sounds(const Circuit& circuit, const Course& line)
{
    std::vector<Stage::Sound> sounds;
    for (float along = -kStandBefore; along < kStandBehind; along += 10)
        sounds.push_back({line.At(circuit.finish + along).place, circuit.wall, 2});
    sounds.push_back({line.At(circuit.finish).place, circuit.halfWidth, 1});
    return sounds;
}
} // namespace

Stage MakeCircuit(const Circuit& circuit)
{
    constexpr float kBesideRoad = 1.5f; // where drivers may still be
    const Course built(circuit.points, circuit.bank);
    const Course line =
        circuit.isReversed ? Course({circuit.points.rbegin(), circuit.points.rend()}, circuit.bank) : built;
    const Vector3 arch = built.At(circuit.finish).place;
    const float finish = line.FindNearest(arch.x, arch.z).distance;
    return {.folder = circuit.folder,
            .line = line,
            .roadHalf = circuit.halfWidth,
            .driversLeft = -circuit.halfWidth - kBesideRoad,
            .driversRight = circuit.halfWidth + kBesideRoad,
            .grid = Grid(line, finish),
            .gates = Gates(line, finish),
            .gateHalfWidth = circuit.wall,
            .worldHalf = circuit.land / 2,
            .marks = Marks(circuit, built),
            .sounds = Sounds(circuit, built),
            .shape = [circuit, built] { return Shape(circuit, built); }};
}
