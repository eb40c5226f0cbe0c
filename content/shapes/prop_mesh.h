#pragma once

#include "shapes/props.h"

#include <span>

// The shape of one prop around the middle of the box that is touched.
class PropMesh
{
public:
    explicit PropMesh(const Vector3& half) : half(half) {}

    // All six sides show the whole picture, upright.
    void AddTurnedBox(const PropPicture& picture, const Matrix4& place, const Vector3& boxHalf);
    void AddBox(const PropPicture& picture, const Vector3& middle, const Vector3& boxHalf);
    // Around the y axis, from below to above. The picture goes once around.
    struct Ring
    {
        float radius, height;
    };
    void AddRound(const PropPicture& picture, std::span<const Ring> rings, int sides = 14);
    // A flat end at that height.
    void AddDisc(const PropPicture& picture, float radius, float height, int sides = 14);
    // Upright at z, seen from the side to which it lies.
    void AddPlate(const PropPicture& picture, std::span<const Vector2> corners, float z);
    // All that it has so far; `half` is that of the turned shape.
    void Turn(const Matrix4& turn);

    ModelSource::Surface ToSurface(uint32_t material) const;

    const Vector3 half;

private:
    struct Vertex
    {
        Vector3 position, normal;
        Vector2 texture;
    };
    // Clockwise or not: the normals tell which side is seen.
    void AddQuad(const Vertex& a, const Vertex& b, const Vertex& c, const Vertex& d);
    void AddTriangle(const Vertex& a, const Vertex& b, const Vertex& c);

    std::vector<Vertex> vertices_;
    std::vector<uint16_t> triangles_;
};
