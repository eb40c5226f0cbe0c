#include "art/path.h"

#include <algorithm>
#include <numbers>

namespace
{
constexpr float kPi = std::numbers::pi_v<float>;
constexpr int kCurveSteps = 16;

Vector2 OnCircle(Vector2 centre, float radiusX, float radiusY, float angle)
{
    return {centre.x + std::cos(angle) * radiusX, centre.y + std::sin(angle) * radiusY};
}

int StepsFor(float radius)
{
    return std::clamp(static_cast<int>(radius * 2.0f), 24, 256);
}
} // namespace

Path& Path::MoveTo(Vector2 point)
{
    outlines_.push_back({point});
    return *this;
}

Path& Path::LineTo(Vector2 point)
{
    outlines_.back().push_back(point);
    return *this;
}

Path& Path::CurveTo(Vector2 control, Vector2 end)
{
    const Vector2 start = outlines_.back().back();
    const auto towards = [&](Vector2 from) {
        return Vector2{from.x + (control.x - from.x) * 2 / 3, from.y + (control.y - from.y) * 2 / 3};
    };
    return CurveTo(towards(start), towards(end), end);
}

Path& Path::CurveTo(Vector2 control1, Vector2 control2, Vector2 end)
{
    const Vector2 start = outlines_.back().back();
    for (int i = 1; i <= kCurveSteps; ++i)
    {
        const float t = static_cast<float>(i) / kCurveSteps;
        const float u = 1.0f - t;
        const float a = u * u * u, b = 3 * u * u * t, c = 3 * u * t * t, d = t * t * t;
        LineTo({a * start.x + b * control1.x + c * control2.x + d * end.x,
                a * start.y + b * control1.y + c * control2.y + d * end.y});
    }
    return *this;
}

Path& Path::Add(const Path& other)
{
    outlines_.insert(outlines_.end(), other.outlines_.begin(), other.outlines_.end());
    return *this;
}

Path Path::Transformed(float xx, float xy, float yx, float yy, float dx, float dy) const
{
    Path result = *this;
    for (auto& outline : result.outlines_)
        for (Vector2& p : outline)
            p = {xx * p.x + xy * p.y + dx, yx * p.x + yy * p.y + dy};
    return result;
}

Path Path::Turned(float angle, Vector2 centre) const
{
    const float c = std::cos(angle), s = std::sin(angle);
    return Transformed(c, -s, s, c, centre.x - c * centre.x + s * centre.y,
                       centre.y - s * centre.x - c * centre.y);
}

namespace
{
// A straight segment of a stroke. `across` leads from its centre line to its right edge.
struct Piece
{
    Vector2 from, to, across;
};

std::vector<Piece> PiecesOf(const std::vector<Vector2>& outline, float half, bool isOpen)
{
    std::vector<Piece> pieces;
    for (size_t i = 0; i < outline.size() - (isOpen ? 1 : 0); ++i)
    {
        const Vector2 a = outline[i], b = outline[(i + 1) % outline.size()];
        const float length = std::hypot(b.x - a.x, b.y - a.y);
        if (length > 0.0f)
            pieces.push_back({a, b, {-(b.y - a.y) / length * half, (b.x - a.x) / length * half}});
    }
    return pieces;
}

// Fills the gap between two segments. At small angles a triangle is as good as a round joint, and much
// cheaper to draw.
void AddJoint(Path& path, const Piece& first, const Piece& second, float half)
{
    const Vector2 &corner = second.from, &a = first.across, &b = second.across;
    const float bend = std::acos(std::clamp((a.x * b.x + a.y * b.y) / (half * half), -1.0f, 1.0f));
    if (bend > kPi / StepsFor(half))
        path.Add(Circle(corner, half));
    else if (a.x * b.y > a.y * b.x) // a right turn, so the gap is on the left
        path.Add(Polygon({corner, {corner.x - a.x, corner.y - a.y}, {corner.x - b.x, corner.y - b.y}}));
    else
        path.Add(Polygon({corner, {corner.x + b.x, corner.y + b.y}, {corner.x + a.x, corner.y + a.y}}));
}
} // namespace

Path Path::Outlined(float width, bool isOpen) const
{
    // All segments have the same winding, so that they merge instead of cutting holes.
    const float half = width / 2;
    Path result;
    for (const auto& outline : outlines_)
    {
        const std::vector<Piece> pieces = PiecesOf(outline, half, isOpen);
        for (const auto& [a, b, n] : pieces)
            result.Add(Polygon({{a.x - n.x, a.y - n.y},
                                {b.x - n.x, b.y - n.y},
                                {b.x + n.x, b.y + n.y},
                                {a.x + n.x, a.y + n.y}}));
        for (size_t i = 1; i < pieces.size(); ++i)
            AddJoint(result, pieces[i - 1], pieces[i], half);
        if (isOpen || pieces.empty())
            result.Add(Circle(outline.front(), half)).Add(Circle(outline.back(), half));
        else
            AddJoint(result, pieces.back(), pieces.front(), half);
    }
    return result;
}

Path::Box Path::Bounds() const
{
    Box box{1e9f, 1e9f, -1e9f, -1e9f};
    for (const auto& outline : outlines_)
        for (const Vector2& p : outline)
            box = {std::min(box.left, p.x), std::min(box.top, p.y), std::max(box.right, p.x),
                   std::max(box.bottom, p.y)};
    return box;
}

Path Polygon(std::initializer_list<Vector2> points)
{
    Path path;
    path.MoveTo(*points.begin());
    for (const Vector2* p = points.begin() + 1; p != points.end(); ++p)
        path.LineTo(*p);
    return path;
}

Path SmoothPolygon(const std::vector<Vector2>& points)
{
    const size_t n = points.size();
    Path path;
    path.MoveTo(points[0]);
    for (size_t i = 0; i < n; ++i)
    {
        const Vector2 a = points[(i + n - 1) % n], b = points[i], c = points[(i + 1) % n],
                      d = points[(i + 2) % n];
        path.CurveTo({b.x + (c.x - a.x) / 6, b.y + (c.y - a.y) / 6},
                     {c.x - (d.x - b.x) / 6, c.y - (d.y - b.y) / 6}, c);
    }
    return path;
}

Path Rectangle(float left, float top, float width, float height)
{
    return Polygon({{left, top}, {left + width, top}, {left + width, top + height}, {left, top + height}});
}

Path RoundedRectangle(float left, float top, float width, float height, float radius)
{
    const float right = left + width, bottom = top + height;
    const float r = std::min({radius, width / 2, height / 2});
    Path path;
    path.MoveTo({left + r, top}).LineTo({right - r, top}).CurveTo({right, top}, {right, top + r});
    path.LineTo({right, bottom - r}).CurveTo({right, bottom}, {right - r, bottom});
    path.LineTo({left + r, bottom}).CurveTo({left, bottom}, {left, bottom - r});
    path.LineTo({left, top + r}).CurveTo({left, top}, {left + r, top});
    return path;
}

Path Ellipse(Vector2 centre, float radiusX, float radiusY)
{
    Path path;
    const int steps = StepsFor(std::max(radiusX, radiusY));
    path.MoveTo(OnCircle(centre, radiusX, radiusY, 0));
    for (int i = 1; i < steps; ++i)
        path.LineTo(OnCircle(centre, radiusX, radiusY, 2 * kPi * i / steps));
    return path;
}

Path Circle(Vector2 centre, float radius)
{
    return Ellipse(centre, radius, radius);
}

Path Ring(Vector2 centre, float outerRadius, float innerRadius)
{
    // A negative width reverses the inner outline, which makes it a hole.
    return Circle(centre, outerRadius).Add(Ellipse(centre, -innerRadius, innerRadius));
}

Path RingSector(Vector2 centre, float outerRadius, float innerRadius, float from, float to)
{
    const int steps = StepsFor(outerRadius);
    Path path;
    path.MoveTo(OnCircle(centre, outerRadius, outerRadius, from));
    for (int i = 1; i <= steps; ++i)
        path.LineTo(OnCircle(centre, outerRadius, outerRadius, from + (to - from) * i / steps));
    for (int i = steps; i >= 0; --i)
        path.LineTo(OnCircle(centre, innerRadius, innerRadius, from + (to - from) * i / steps));
    return path;
}

Path Crescent(Vector2 centre, float radius, float width)
{
    const int steps = StepsFor(radius);
    const float inner = radius - width;
    Path path;
    path.MoveTo({centre.x, centre.y - radius});
    for (int i = 1; i <= steps; ++i)
        path.LineTo(OnCircle(centre, radius, radius, kPi * i / steps - kPi / 2));
    for (int i = steps - 1; i > 0; --i)
        path.LineTo(OnCircle(centre, inner, radius, kPi * i / steps - kPi / 2));
    return path;
}

Path Star(Vector2 centre, int points, float outerRadius, float innerRadius, float angle)
{
    Path path;
    for (int i = 0; i < points * 2; ++i)
    {
        const float radius = i % 2 == 0 ? outerRadius : innerRadius;
        const Vector2 p = OnCircle(centre, radius, radius, angle - kPi / 2 + kPi * i / points);
        i == 0 ? path.MoveTo(p) : path.LineTo(p);
    }
    return path;
}
