#include "render/polygon.h"

void ClipPolygonByPlane(const HalfSpace& space, std::vector<Vector3>& out, std::span<const Vector3> polygon)
{
    out.clear();
    if (polygon.empty())
        return;
    Vector3 last = polygon.back();
    float lastDepth = Dot(space.normal, last) - space.distance;
    for (const Vector3& point : polygon)
    {
        const float depth = Dot(space.normal, point) - space.distance;
        if ((depth < 0) != (lastDepth < 0))
            out.push_back(last + (point - last) * (lastDepth / (lastDepth - depth)));
        if (depth >= 0)
            out.push_back(point);
        last = point;
        lastDepth = depth;
    }
}

void ClipPolygon(std::span<const HalfSpace> spaces, std::vector<Vector3>& polygon)
{
    static std::vector<Vector3> clipped; // reused: shadows clip hundreds of triangles every frame
    for (const HalfSpace& space : spaces)
    {
        ClipPolygonByPlane(space, clipped, polygon);
        polygon.swap(clipped);
    }
}
