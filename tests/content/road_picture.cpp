#include "road_picture.h"

#include "art/canvas.h"
#include "art/lettering.h"
#include "support/png.h"

#include <filesystem>
#include <fstream>
#include <map>

namespace
{
constexpr int kSize = 1600; // pixels
constexpr float kEdge = 10.0f;

Vector2 OnMap(const Vector3& place)
{
    return {place.x, -place.z};
}

Path Line(const Vector3& from, const Vector3& to)
{
    return Path().MoveTo(OnMap(from)).LineTo(OnMap(to));
}

Colour ColourOf(Ground ground)
{
    switch (ground)
    {
    case Ground::Road:
        return Hex(0x5A5F66);
    case Ground::Kerb:
        return Hex(0xB65348);
    case Ground::Grass:
        return Hex(0x3E5B3A);
    case Ground::Earth:
    case Ground::Mud:
        return Hex(0x6B5440);
    default:
        return Hex(0x1A1D21);
    }
}

// The ground, and the footprint of everything upright.
void DrawGround(Canvas& canvas, std::span<const Patch> ground, const Vector3& min, const Vector3& max)
{
    for (const Patch& patch : ground)
    {
        const Colour colour = ColourOf(patch.ground);
        for (size_t i = 0; i + 2 < patch.triangles.size(); i += 3)
        {
            const auto corner = [&](size_t j) { return patch.corners[patch.triangles[i + j]].position; };
            const Vector3 a = corner(0), b = corner(1), c = corner(2);
            const bool isInPicture = std::max({a.x, b.x, c.x}) > min.x && std::min({a.x, b.x, c.x}) < max.x &&
                                     std::max({a.z, b.z, c.z}) > min.z && std::min({a.z, b.z, c.z}) < max.z;
            if (isInPicture)
                canvas.Fill(Polygon({OnMap(a), OnMap(b), OnMap(c)}), colour);
        }
    }
}

// A plain one has a dark racing line, which leaves the colours to what lies over it.
void DrawRoute(Canvas& canvas, const AIRoute& route, bool isPlain)
{
    constexpr Colour kGround = Hex(0x3A3F46), kOther = Hex(0x4A4438), kTight = Hex(0xE4572E),
                     kWide = Hex(0xF2C14E);
    for (const AISection& section : route.sections)
    {
        const AISection& next = *section.next;
        const Path area = Polygon({OnMap(section.leftPoint), OnMap(next.leftPoint), OnMap(next.rightPoint),
                                   OnMap(section.rightPoint)});
        canvas.Fill(area, Mix(route.index == 0 ? kGround : kOther, Hex(0x7A8290), section.index % 2 * 0.25f),
                    0.6f);
        canvas.StrokeOpen(Line(section.leftPoint, next.leftPoint), 0.5f, Hex(0xC8CED6));
        canvas.StrokeOpen(Line(section.rightPoint, next.rightPoint), 0.5f, Hex(0xC8CED6));
        const float tight = 1 - Smooth(20, 80, section.cornerRadius);
        const Colour colour = isPlain                   ? Hex(0x14171A)
                              : section.cornerSign == 0 ? Hex(0x7FC8F8)
                                                        : Mix(kWide, kTight, tight);
        Path line;
        line.MoveTo(OnMap(section.InterpolateRacingLine(0)));
        for (int i = 1; i <= 8; ++i)
            line.LineTo(OnMap(section.InterpolateRacingLine(static_cast<float>(i) / 8)));
        canvas.StrokeOpen(line, 0.9f, colour);
        if (section.resetAllowed && !isPlain)
            canvas.Fill(Circle(OnMap(section.racingPoint), 1.0f), Hex(0x57C785));
    }
}

void DrawLabels(Canvas& canvas, Vector2 corner, std::span<const DrivenWay> ways)
{
    std::map<std::string, uint32_t> colours;
    for (const DrivenWay& way : ways)
        colours[way.label] = way.colour;
    const float height = canvas.UnitsHigh() * 0.012f;
    for (const auto& [label, colour] : colours)
    {
        corner.y += 2 * height;
        canvas.Fill(HeadlineFace().Line(label, height, corner.x + height, corner.y), Hex(colour));
    }
}
} // namespace

void DrawRoad(const std::string& name, TrackAI& road, std::span<const Patch> ground,
              std::span<const DrivenWay> ways)
{
    Vector3 min{1e9f, 0, 1e9f}, max{-1e9f, 0, -1e9f};
    for (const AIRoute& route : road.Routes())
        for (const AISection& section : route.sections)
            for (const Vector3& point : {section.leftPoint, section.rightPoint})
            {
                min = {std::min(min.x, point.x), 0, std::min(min.z, point.z)};
                max = {std::max(max.x, point.x), 0, std::max(max.z, point.z)};
            }
    const float half = std::max(max.x - min.x, max.z - min.z) / 2 + kEdge;
    const Vector3 centre = (min + max) * 0.5f;
    min = centre - Vector3{half, 0, half};
    max = centre + Vector3{half, 0, half};
    Canvas canvas(kSize, kSize, kSize / (2 * half), {-min.x, max.z});
    canvas.FillAll(Hex(0x23282E));
    DrawGround(canvas, ground, min, max);
    for (const AIRoute& route : road.Routes())
        DrawRoute(canvas, route, !ways.empty());
    for (const DrivenWay& way : ways)
    {
        Path path;
        for (size_t i = 0; i < way.places.size(); ++i)
            i == 0 ? path.MoveTo(OnMap(way.places[i])) : path.LineTo(OnMap(way.places[i]));
        canvas.StrokeOpen(path, 0.4f, Hex(way.colour), 0.8f);
    }
    DrawLabels(canvas, {min.x, -max.z}, ways);
    std::filesystem::create_directories("pictures");
    const Bytes png = EncodePng(kSize, kSize, canvas.ToArgb());
    std::ofstream("pictures/" + name + ".png", std::ios::binary)
        .write(reinterpret_cast<const char*>(png.data()), static_cast<std::streamsize>(png.size()));
}
