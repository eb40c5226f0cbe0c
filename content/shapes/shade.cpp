#include "shapes/shade.h"

#include <algorithm>
#include <array>
#include <limits>

namespace
{
constexpr size_t kTrianglesOfNode = 4;
constexpr float kFar = std::numeric_limits<float>::max();

// Whether the ray hits the box. `inverse` is the reciprocal of each component of its direction.
bool Meets(const Vector3& minimum, const Vector3& maximum, const Vector3& from, const Vector3& inverse)
{
    float enters = 0.0f, leaves = kFar;
    for (int axis = 0; axis < 3; ++axis)
    {
        const float a = (minimum[axis] - from[axis]) * inverse[axis];
        const float b = (maximum[axis] - from[axis]) * inverse[axis];
        enters = std::max(enters, std::min(a, b));
        leaves = std::min(leaves, std::max(a, b));
    }
    return enters <= leaves;
}
} // namespace

Shade::Shade(const std::vector<Patch>& patches)
{
    for (const Patch& patch : patches)
        for (size_t i = 0; patch.ground != Ground::Net && i < patch.triangles.size();
             i += 3) // casts no shadow
        {
            const auto corner = [&](size_t k) { return patch.corners[patch.triangles[i + k]].position; };
            triangles_.push_back({corner(0), corner(1) - corner(0), corner(2) - corner(0)});
        }
    nodes_.resize(1);
    Split(0, 0, triangles_.size());
}

void Shade::Split(size_t node, size_t first, size_t last)
{
    Vector3 minimum{kFar, kFar, kFar}, maximum = -minimum;
    for (size_t i = first; i < last; ++i)
    {
        const Triangle& t = triangles_[i];
        for (const Vector3& corner : {t.corner, t.corner + t.edge1, t.corner + t.edge2})
            for (int axis = 0; axis < 3; ++axis)
            {
                minimum[axis] = std::min(minimum[axis], corner[axis]);
                maximum[axis] = std::max(maximum[axis], corner[axis]);
            }
    }
    if (last - first <= kTrianglesOfNode)
    {
        nodes_[node] = {minimum, maximum, static_cast<uint32_t>(first), static_cast<uint32_t>(last - first)};
        return;
    }
    const Vector3 size = maximum - minimum;
    const int axis = size.x > size.y && size.x > size.z ? 0 : size.y > size.z ? 1 : 2;
    const auto place = [axis](const Triangle& t)
    { return 3 * t.corner[axis] + t.edge1[axis] + t.edge2[axis]; };
    const size_t middle = (first + last) / 2;
    const auto at = [this](size_t i) { return triangles_.begin() + static_cast<std::ptrdiff_t>(i); };
    std::nth_element(at(first), at(middle), at(last),
                     [&](const Triangle& a, const Triangle& b) { return place(a) < place(b); });
    const size_t children = nodes_.size();
    nodes_.resize(children + 2);
    nodes_[node] = {minimum, maximum, static_cast<uint32_t>(children), 0};
    Split(children, first, middle);
    Split(children + 1, middle, last);
}

bool Shade::IsHidden(const Vector3& from, const Vector3& direction, float reach) const
{
    const Vector3 inverse{1 / direction.x, 1 / direction.y, 1 / direction.z};
    // Each node halves its triangles, so the tree is no deeper than their count has bits.
    std::array<uint32_t, 64> open;
    int count = 0;
    open[count++] = 0;
    while (count > 0)
    {
        const Node& node = nodes_[open[--count]];
        if (!Meets(node.minimum, node.maximum, from, inverse))
            continue;
        if (node.count == 0)
        {
            open[count++] = node.first;
            open[count++] = node.first + 1;
        }
        for (uint32_t i = node.first; i < node.first + node.count; ++i)
        {
            const Triangle& t = triangles_[i];
            const Vector3 p = Cross(direction, t.edge2);
            const float size = Dot(t.edge1, p);
            if (size == 0.0f)
                continue;
            const Vector3 away = from - t.corner;
            const float u = Dot(away, p) / size;
            if (u < 0 || u > 1)
                continue;
            const Vector3 q = Cross(away, t.edge1);
            const float v = Dot(direction, q) / size;
            const float place = Dot(t.edge2, q) / size;
            if (v >= 0 && u + v <= 1 && place > 0 && place < reach)
                return true;
        }
    }
    return false;
}
