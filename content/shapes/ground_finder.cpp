#include "shapes/ground_finder.h"

#include "shapes/stage.h"

#include <algorithm>
#include <cmath>

namespace
{
constexpr float kSquare = 4.0f; // m
constexpr int kSquares = static_cast<int>(kMapSide / kSquare);

int Along(float place)
{
    return std::clamp(static_cast<int>(std::floor((place + kMapSide / 2) / kSquare)), 0, kSquares - 1);
}
} // namespace

size_t GroundFinder::SquareOf(float x, float z) const
{
    return static_cast<size_t>(Along(z)) * kSquares + Along(x);
}

GroundFinder::GroundFinder(const std::vector<Patch>& patches) : squares_(size_t{kSquares} * kSquares)
{
    for (const Patch& patch : patches)
        for (size_t i = 0; !LookOf(patch.ground).isUpright && i < patch.triangles.size(); i += 3)
        {
            Triangle triangle;
            triangle.ground = patch.ground;
            for (size_t k = 0; k < 3; ++k)
            {
                triangle.corners[k] = patch.corners[patch.triangles[i + k]].position;
                triangle.normals[k] = patch.corners[patch.triangles[i + k]].normal;
            }
            const auto [left, right] =
                std::minmax({triangle.corners[0].x, triangle.corners[1].x, triangle.corners[2].x});
            const auto [near, far] =
                std::minmax({triangle.corners[0].z, triangle.corners[1].z, triangle.corners[2].z});
            for (int row = Along(near); row <= Along(far); ++row)
                for (int column = Along(left); column <= Along(right); ++column)
                    squares_[static_cast<size_t>(row) * kSquares + column].push_back(
                        static_cast<uint32_t>(triangles_.size()));
            triangles_.push_back(triangle);
        }
}

std::optional<GroundFinder::Place> GroundFinder::At(float x, float z) const
{
    std::optional<Place> found;
    for (const uint32_t i : squares_[SquareOf(x, z)])
    {
        const Triangle& t = triangles_[i];
        const auto twiceArea = [](float ax, float az, const Vector3& b, const Vector3& c)
        { return (b.x - ax) * (c.z - az) - (b.z - az) * (c.x - ax); };
        const float whole = twiceArea(t.corners[0].x, t.corners[0].z, t.corners[1], t.corners[2]);
        if (whole == 0.0f)
            continue;
        const float a = twiceArea(x, z, t.corners[1], t.corners[2]) / whole,
                    b = twiceArea(x, z, t.corners[2], t.corners[0]) / whole, c = 1 - a - b;
        if (a < 0 || b < 0 || c < 0)
            continue;
        const float height = a * t.corners[0].y + b * t.corners[1].y + c * t.corners[2].y;
        if (!found || height > found->height)
            found = {height, Normalized(a * t.normals[0] + b * t.normals[1] + c * t.normals[2]), t.ground};
    }
    return found;
}
