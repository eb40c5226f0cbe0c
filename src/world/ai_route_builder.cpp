#include "world/ai_route_builder.h"

#include "core/fatal_error.h"
#include "core/trigonometry.h"
#include "script/script_state.h"
#include "world/ai_border_line.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <deque>
#include <numbers>

std::optional<float> GroundProbe::Highest(const Vector3& position) const
{
    return Probe(position, false);
}

std::optional<float> GroundProbe::Lowest(const Vector3& position) const
{
    return Probe(position, true);
}

std::optional<float> GroundProbe::Probe(const Vector3& position, bool lowest) const
{
    constexpr float kAbove = 200.0f, kBottom = -200.0f, kHalfWidth = 0.6f, kRadius = 0.1f;
    const float top = position.y + kAbove, height = top - kBottom;
    std::array<MeshTriangle, 256> buffer;
    const Box box{{position.x, (top + kBottom) / 2, position.z}, {kHalfWidth, height / 2, kHalfWidth}};
    const int count = mesh_.CollectTrianglesInBox(box, surfaces_, buffer, CollideCameras);
    const std::span<const MeshTriangle> triangles(buffer.data(), count);

    const auto drop = [&](std::span<const MeshTriangle> onto, const Vector3& from) -> std::optional<float>
    {
        SphereHit hit;
        float t = 1.0f;
        if (!SweepSphereAgainstTriangles(onto, {from, {0, -height, 0}}, kRadius, t, hit, false))
            return {};
        return hit.point.y;
    };
    // A sphere falling exactly between two triangles hits neither, so try again slightly to the side.
    for (const float aside : {0.0f, 0.04f, -0.03f})
    {
        const Vector3 from{position.x + aside, top, position.z + 0.7f * aside};
        if (!lowest)
        {
            if (const auto hit = drop(triangles, from))
                return hit;
            continue;
        }
        std::optional<float> least;
        for (const MeshTriangle& triangle : triangles)
            if (const auto hit = drop({&triangle, 1}, from))
                least = std::min(*hit, least.value_or(*hit));
        if (least)
            return least;
    }
    return {};
}

namespace
{
struct RouteLines
{
    AIBorderLine left, right, centre;
};

AIBorderLine ReadLine(const ScriptValueRef& splines, const std::string& name, const AIBorderLine* linked)
{
    const ScriptValueRef line = splines.GetField(name.c_str());
    const ScriptValueRef points = line.GetField("ControlPoints");
    std::vector<Vector3> places;
    for (int i = 1; i <= line.GetFieldInt("Count"); ++i)
    {
        const Vector3 point = ScriptValueRef::FromIndex(points, i).ToVector3();
        places.push_back({point.x, 0, point.z});
    }
    return AIBorderLine(std::move(places), linked);
}

// Follows the border with more points, and pairs each with the nearest point on the other.
AIBorderLine CentreLine(const RouteLines& lines, const GroundProbe& ground, const AIBorderLine* mainCentre)
{
    const bool followsLeft = lines.left.Count() >= lines.right.Count();
    const AIBorderLine& longer = followsLeft ? lines.left : lines.right;
    const AIBorderLine& other = followsLeft ? lines.right : lines.left;
    std::vector<Vector3> places;
    for (int i = 0; i < longer.Count(); ++i)
    {
        const Vector3& point = longer.ControlPoint(i);
        Vector3 middle = (point + other.FindNearestPoint(point, 0, 1).point) * 0.5f;
        middle.y = ground.Highest(middle).value_or(0);
        places.push_back(middle);
    }
    return AIBorderLine(std::move(places), mainCentre);
}

// A deque, because lines of other routes point to those of the main road.
std::deque<RouteLines> ReadSplinesFile(const std::string& path, const GroundProbe& ground)
{
    ScriptState script;
    script.RunFile(path);
    const ScriptStackGuard guard(script);
    const ScriptValueRef splines = script.GetGlobal("Splines");
    std::deque<RouteLines> routes;
    for (int i = 1; i <= script.GetGlobalInt("Count") / 2; ++i)
    {
        const std::string number = i == 1 ? "" : std::to_string(i);
        const RouteLines* const main = routes.empty() ? nullptr : &routes.front();
        RouteLines& lines = routes.emplace_back();
        lines.right = ReadLine(splines, "AIBorderLineRight" + number, main ? &main->right : nullptr);
        lines.left = ReadLine(splines, "AIBorderLineLeft" + number, main ? &main->left : nullptr);
        if (lines.left.Count() < 2 || lines.right.Count() < 2)
            FatalError("%s: route %i has a border of fewer than 2 points", path.c_str(), i);
        lines.centre = CentreLine(lines, ground, main ? &main->centre : nullptr);
    }
    return routes;
}

AISection* FindSectionOnMainRoute(AIRoute& main, const Vector3& position)
{
    const auto found = std::ranges::find_if(main.sections, [&](const AISection& section)
                                            { return section.Contains(position) == AISection::INSIDE; });
    return found == main.sections.end() ? nullptr : &*found;
}

// Cuts the road between a route's border lines into sections, with shorter ones in corners.
class SectionCutter
{
public:
    SectionCutter(const RouteLines& lines, AIRoute& route) : lines_(lines), route_(route) {}

    void Cut()
    {
        constexpr float kPiece = 20.0f; // m
        constexpr int kDepth = 3;       // times a piece can be halved
        const float length = lines_.centre.Length();
        const int pieces = std::max(static_cast<int>(std::lrint(length / kPiece)), 3);
        const float window = 2 * kPiece / length, leastStep = 0.001f / length;

        Cross last{0, 0, 0};
        Append(last);
        for (int i = 1; i < pieces; ++i)
        {
            const bool isEnd = !lines_.centre.IsClosed() && i == pieces - 1;
            Cross cross{1, 1, 1};
            if (!isEnd)
            {
                cross.centre = static_cast<float>(i) / static_cast<float>(pieces);
                const Vector3 middle = lines_.centre.PointAt(cross.centre);
                const auto follow = [&](const AIBorderLine& line, float from) {
                    return std::max(line.FindNearestPoint(middle, from, from + window).parameter,
                                    from + leastStep);
                };
                cross.left = follow(lines_.left, last.left);
                cross.right = follow(lines_.right, last.right);
            }
            Subdivide(last, cross, isEnd ? 0 : kDepth);
            last = cross;
        }
    }

private:
    // Where a start line crosses the three lines.
    struct Cross
    {
        float centre, left, right;
    };

    void Append(const Cross& cross)
    {
        AISection& section = route_.sections.emplace_back();
        section.leftPoint = lines_.left.PointAt(cross.left);
        section.rightPoint = lines_.right.PointAt(cross.right);
        section.racingPoint = section.PointAcross(0.5f);
    }

    void Subdivide(const Cross& from, const Cross& to, int depth)
    {
        const Cross middle{(from.centre + to.centre) / 2, (from.left + to.left) / 2,
                           (from.right + to.right) / 2};
        const bool bends = Bulge(lines_.left, from.left, middle.left, to.left) >= 1.0f ||
                           Bulge(lines_.right, from.right, middle.right, to.right) >= 1.0f ||
                           Bulge(lines_.centre, from.centre, middle.centre, to.centre) >= 1.5f;
        if (depth == 0 || !bends)
            return Append(to);
        Subdivide(from, middle, depth - 1);
        Subdivide(middle, to, depth - 1);
    }

    // Distance from the middle of the line's piece to the straight between its ends.
    static float Bulge(const AIBorderLine& line, float from, float middle, float to)
    {
        const Vector3 start = line.PointAt(from), way = line.PointAt(to) - start;
        const Vector3 out = line.PointAt(middle) - start;
        const float length = std::hypot(way.x, way.z);
        return length == 0 ? 0 : std::abs(out.x * way.z - out.z * way.x) / length;
    }

    const RouteLines& lines_;
    AIRoute& route_;
};

void LinkSections(AIRoute& route)
{
    const size_t count = route.sections.size();
    for (size_t i = 0; i < count; ++i)
    {
        AISection& section = route.sections[i];
        section.route = &route;
        section.next = &route.sections[(i + 1) % count];
        section.prev = &route.sections[(i + count - 1) % count];
    }
}

// Connects another route's ends to the main road.
void JoinMainRoute(AIRoute& route, AIRoute& main, const std::string& file)
{
    AISection &first = route.sections.front(), &last = route.sections.back();
    AISection* const fork = FindSectionOnMainRoute(main, first.racingPoint);
    AISection* join = nullptr;
    for (const Vector3& end : {last.racingPoint, last.leftPoint, last.rightPoint})
        if (!join)
            join = FindSectionOnMainRoute(main, end);
    if (!fork || !join)
        FatalError("%s: route %i does not %s the main road", file.c_str(), route.index + 1,
                   fork ? "come back to" : "leave");
    first.routeStart = true;
    first.partner = fork;
    fork->partner = &first;
    first.prev = fork->prev;
    last.next = join->next;
    first.CopyStartLine(*fork);
}

void SetLateral(AISection& section, float lateral)
{
    lateral = std::clamp(lateral, 0.0f, 1.0f);
    section.racingPoint = (1 - lateral) * section.insetLeftPoint + lateral * section.insetRightPoint;
}

void InsetBorders(AIRoute& route, float margin)
{
    for (AISection& section : route.sections)
    {
        const Vector3 inwards = Normalized(section.rightPoint - section.leftPoint) * margin;
        section.insetLeftPoint = section.leftPoint + inwards;
        section.insetRightPoint = section.rightPoint - inwards;
        SetLateral(section, 0.5f);
    }
}

void DropToGround(AISection& section, const GroundProbe& ground)
{
    const auto heightAt = [&](const Vector3& point)
    {
        const std::optional<float> height = ground.Lowest(point);
        return height ? *height : ground.Highest(section.PointAcross(0.5f)).value_or(0);
    };
    const float width = Length(section.rightPoint - section.leftPoint);
    const float inset = Length(section.insetLeftPoint - section.leftPoint) / std::max(width, 0.01f);
    const float left = heightAt(section.leftPoint), right = heightAt(section.rightPoint);
    section.leftPoint.y = left;
    section.rightPoint.y = right;
    section.insetLeftPoint = section.PointAcross(std::min(inset, 1.0f));
    section.insetRightPoint = section.PointAcross(std::max(1 - inset, 0.0f));
    SetLateral(section, 0.5f);
}

// The angle by which the racing line turns at a section, negative to the right.
float BendAngle(const AISection& section)
{
    const auto flat = [](const Vector3& v)
    {
        const float length = std::hypot(v.x, v.z);
        return length > 0 ? Vector3{v.x / length, 0, v.z / length} : Vector3{};
    };
    const Vector3 in = flat(section.racingPoint - section.prev->racingPoint);
    const Vector3 out = flat(section.next->racingPoint - section.racingPoint);
    const float angle = std::numbers::pi_v<float> / 2 - ArcSin(std::clamp(Dot(in, out), -1.0f, 1.0f));
    return Cross(in, out).y > 0 ? -angle : angle;
}

void RelaxRacingLine(AIRoute& route)
{
    constexpr int kPasses = 10000;
    constexpr float kPull = 0.1f; // share of the width per radian
    const auto relax = [&](AISection& section)
    {
        const float room = Length(section.insetRightPoint - section.insetLeftPoint);
        const float lateral = room > 0 ? Length(section.racingPoint - section.insetLeftPoint) / room : 0.0f;
        SetLateral(section, std::min(lateral, 1.0f) - kPull * BendAngle(section));
        if (route.index != 0 && section.partner)
            section.racingPoint = section.partner->racingPoint;
    };
    for (int pass = 0; pass < kPasses; ++pass)
        if (pass % 2 == 0)
            std::ranges::for_each(route.sections, relax);
        else
            std::for_each(route.sections.rbegin(), route.sections.rend(), relax);
}
} // namespace

std::vector<AIRoute> BuildRoutes(const std::string& splinesFile, const GroundProbe& ground)
{
    constexpr float kInset = 3.0f;         // m between a border and the racing line
    constexpr float kNoResetBelow = 80.0f; // m of radius

    const std::deque<RouteLines> lines = ReadSplinesFile(splinesFile, ground);
    std::vector<AIRoute> routes(lines.size());
    for (size_t i = 0; i < routes.size(); ++i)
    {
        AIRoute& route = routes[i];
        route.index = static_cast<int>(i);
        SectionCutter(lines[i], route).Cut();
        LinkSections(route);
        if (i > 0)
            JoinMainRoute(route, routes.front(), splinesFile);
        InsetBorders(route, kInset);
        for (AISection& section : route.sections)
            DropToGround(section, ground);
    }
    for (AIRoute& route : routes)
    {
        RelaxRacingLine(route);
        route.ComputeSectionGeometry(false);
        for (AISection& section : route.sections)
            section.resetAllowed = section.cornerRadius >= kNoResetBelow;
    }
    return routes;
}
