#include "render/water_plane.h"

#include "core/fatal_error.h"
#include "render/camera_node.h"
#include "render/frustum.h"
#include "render/material_pass.h"

#include <algorithm>
#include <cmath>

namespace
{
constexpr int kSide = 32; // vertices along each side of the grid
constexpr int kSquares = (kSide - 1) * (kSide - 1);
constexpr uint32_t kPositionColour = 0x42;

struct GridVertex
{
    float x, y, z;
    uint32_t colour;
};

template <typename Buffer, typename Write> void Fill(Buffer& buffer, const char* failure, Write write)
{
    std::byte* target = buffer ? buffer->LockRange(0, 0) : nullptr;
    if (!target)
        FatalError("%s", failure);
    write(target);
    buffer->Unlock();
}

Vector4 Register(const Vector3& v)
{
    return {v.x, v.y, v.z, 0.0f};
}
} // namespace

WaterPlane::WaterPlane()
{
    RenderDevice& device = *GetRenderDevice();
    grid_.format = kPositionColour;
    grid_.stride = sizeof(GridVertex);
    grid_.vertexCount = kSide * kSide;
    grid_.primitiveCount = kSquares * 2;
    grid_.indexCount = kSquares * 6;
    grid_.vertexBuffer = device.CreateVertexBuffer(grid_.format, grid_.stride, grid_.vertexCount,
                                                   USAGE_WRITE_ONLY, POOL_MANAGED);
    grid_.indexBuffer = device.CreateIndexBuffer(grid_.indexCount, USAGE_WRITE_ONLY, POOL_MANAGED);
    Fill(grid_.vertexBuffer, "Failed to lock water plane vertex buffer.",
         [](std::byte* target)
         {
             auto* vertex = reinterpret_cast<GridVertex*>(target);
             for (int row = 0; row < kSide; ++row)
                 for (int column = 0; column < kSide; ++column)
                 {
                     const float x = column / (kSide - 1.0f), z = row / (kSide - 1.0f);
                     *vertex++ = {x, 0.0f, z * z, 0xFFFFFFFF};
                 }
         });
    Fill(grid_.indexBuffer, "Failed to lock water plane index buffer.",
         [](std::byte* target)
         {
             auto* index = reinterpret_cast<uint16_t*>(target);
             for (int square = 0; square < kSquares; ++square)
             {
                 const int first = square / (kSide - 1) * kSide + square % (kSide - 1);
                 for (int corner : {0, kSide, 1, 1, kSide, kSide + 1})
                     *index++ = static_cast<uint16_t>(first + corner);
             }
         });

    reflection_.blendMode = BLEND_ALPHA;
    reflection_.flags = MATERIAL_TWO_SIDED | MATERIAL_NO_DEPTH_WRITE | MATERIAL_CLAMP_U0 | MATERIAL_CLAMP_V0;
    reflection_.UseShader(SHADER_PICTURE);
}

std::vector<WaterPlane::Corners> WaterPlane::ComputeGrid(const CameraNode& camera)
{
    // Covers slightly more than the view, since the height of the waves is not known here.
    constexpr float kMargin = 1.1f;
    ProjectionRecord projection = camera.projection;
    const float farWidth = (projection.right - projection.left) * projection.farPlane / projection.nearPlane;
    for (float* side : {&projection.left, &projection.right, &projection.bottom, &projection.top})
        *side *= kMargin;

    const Vector3 eye = camera.world.Translation();
    const float half = 2.0f * std::max(projection.farPlane, farWidth);
    std::vector<Vector3> seen{{eye.x - half, 0, eye.z - half},
                              {eye.x - half, 0, eye.z + half},
                              {eye.x + half, 0, eye.z + half},
                              {eye.x + half, 0, eye.z - half}};
    ClipPolygon(Frustum::FromCamera(camera.world, projection).planes, seen);
    if (seen.size() < 3)
        return {};

    // Start with the furthest edge.
    const auto distanceOf = [&](size_t edge)
    { return LengthSq(seen[edge] - eye) + LengthSq(seen[(edge + 1) % seen.size()] - eye); };
    size_t farthest = 0;
    for (size_t edge = 1; edge < seen.size(); ++edge)
        if (distanceOf(edge) > distanceOf(farthest))
            farthest = edge;
    std::rotate(seen.begin(), seen.begin() + static_cast<std::ptrdiff_t>(farthest), seen.end());

    // Splits the area into quads. A tilted camera clips more of its corners at the horizon.
    std::vector<Corners> parts;
    for (size_t i = 1; i + 1 < seen.size(); i += 2)
        parts.push_back({seen[0], seen[i], seen[i + 1], seen[std::min(i + 2, seen.size() - 1)]});
    return parts;
}

void WaterPlane::Draw(const CameraNode& camera, Material& water)
{
    constexpr int kFirstRegister = 80;
    RenderDevice& device = *GetRenderDevice();
    const std::vector<Corners> parts = ComputeGrid(camera);
    if (parts.empty())
        return;
    device.SetWorldIdentity();
    grid_.material = &water;
    DrawPasses(
        device, water,
        [&]
        {
            for (const Corners& p : parts)
            {
                // Position (x, z) of the grid is d + x r0 + x z r1 + z r2.
                const Vector4 registers[] = {Register(p.c - p.d), Register((p.b - p.a) - (p.c - p.d)),
                                             Register(p.a - p.d), Register(p.d)};
                device.SetVertexConstants(kFirstRegister, registers);
                device.DrawSurface(&grid_, 0);
            }
        },
        Passes::First);
}

void WaterPlane::DrawRagdollReflection(const CameraNode& camera, const Vector3& driver, Texture* picture)
{
    const Vector3 eye = camera.world.Translation();
    if (driver.y <= 0 || eye.y <= 0)
        return;
    // Where the line from the camera to the driver's mirror image meets the water.
    const Vector3 mirrored{driver.x, -driver.y, driver.z};
    const Vector3 place = mirrored + (eye - mirrored) * (driver.y / (eye.y + driver.y));
    const float size = Length(eye - place) / Length(eye - mirrored);
    constexpr float kClearest = 127.5f;
    const float clearness = std::min(1.0f / driver.y, 1.0f);
    const uint32_t colour = static_cast<uint32_t>(std::lrint(clearness * kClearest)) << 24 | 0xFFFFFF;

    const SpriteVertex corners[] = {{-size, 0, size, colour, 0, 0},
                                    {size, 0, size, colour, 1, 0},
                                    {-size, 0, -size, colour, 0, 1},
                                    {size, 0, -size, colour, 1, 1}};
    Surface quad;
    quad.material = &reflection_;
    quad.format = kSpriteVertexFormat;
    quad.stride = sizeof(SpriteVertex);
    quad.primitive = PrimitiveType::TriangleStrip;
    quad.vertexCount = 4;
    quad.primitiveCount = 2;
    quad.vertexData = corners;
    reflection_.textures[0] = picture;
    Matrix4 world;
    world.SetTranslation(place);
    RenderDevice& device = *GetRenderDevice();
    device.SetWorld(world);
    DrawPasses(
        device, reflection_, [&] { device.DrawSurface(&quad, 0); }, Passes::First);
}
