#include "render/camera_node.h"
#include "render/water_plane.h"
#include "support/draw_log.h"

#include <gtest/gtest.h>

namespace
{
// Seen from above; accepts either winding.
bool IsInside(const WaterPlane::Corners& part, const Vector3& p)
{
    const Vector3 corners[] = {part.a, part.b, part.c, part.d};
    int left = 0, right = 0;
    for (int i = 0; i < 4; ++i)
    {
        const Vector3 edge = corners[(i + 1) % 4] - corners[i], to = p - corners[i];
        const float side = (edge.x * to.z - edge.z * to.x) / (Length(edge) + 1e-6f);
        left += side > 0.01f;
        right += side < -0.01f;
    }
    return left == 0 || right == 0;
}

CameraNode* Tilt(CameraNode& camera, float pitch, float roll)
{
    Matrix4 turn;
    MatrixRotationZ(camera.world, roll);
    MatrixRotationX(turn, pitch);
    MatrixPostMultiply(camera.world, turn);
    camera.world.SetTranslation({100, 5, -30});
    camera.projection = {-1, 1, -0.75f, 0.75f, 1, 300};
    return &camera;
}
} // namespace

TEST(WaterPlane, CoversAllVisibleWater)
{
    for (float pitch : {0.0f, 0.1f, 0.5f, 1.2f, -0.3f, -0.5f})
        for (float roll : {0.0f, 0.1f, -0.4f, 1.5f, 3.0f})
        {
            CameraNode camera;
            Tilt(camera, pitch, roll);
            const std::vector<WaterPlane::Corners> parts = WaterPlane::ComputeGrid(camera);
            int seen = 0, covered = 0;
            for (float x = -0.99f; x < 1; x += 0.09f)
                for (float y = -0.74f; y < 0.75f; y += 0.09f)
                {
                    const Vector3 ray = TransformDirection({x, y, 1}, camera.world);
                    const float depth = -camera.world.Translation().y / ray.y; // along the camera's axis
                    if (depth < 1 || depth > 290)
                        continue;
                    const Vector3 place = camera.world.Translation() + ray * depth;
                    ++seen;
                    for (const WaterPlane::Corners& part : parts)
                        if (IsInside(part, place))
                        {
                            ++covered;
                            break;
                        }
                }
            EXPECT_EQ(covered, seen) << "pitch " << pitch << ", roll " << roll;
            EXPECT_EQ(parts.empty(), seen == 0) << "pitch " << pitch << ", roll " << roll;
            // The rows are densest at the edge from c to d.
            for (const WaterPlane::Corners& part : parts)
            {
                const Vector3 eye = camera.world.Translation();
                EXPECT_LE(std::min(Length(part.c - eye), Length(part.d - eye)),
                          std::max(Length(part.a - eye), Length(part.b - eye)));
            }
        }
}

TEST(WaterPlane, ADriverAboveItIsMirrored)
{
    DrawLog device;
    WaterPlane water;
    CameraNode camera;
    Texture picture;
    struct Case
    {
        float eye, driver;
        uint32_t alpha; // 0 if nothing is visible
    };
    for (const Case& c : {Case{2, 2, 64}, {2, 0.5f, 128}, {2, -0.1f, 0}, {-1, 2, 0}})
    {
        device.log.clear();
        camera.world.SetTranslation({0, c.eye, 0});
        water.DrawRagdollReflection(camera, {8, c.driver, 4}, &picture);
        ASSERT_EQ(device.log.size(), c.alpha ? 1 : 0);
        if (!c.alpha)
            continue;
        const DrawLog::Draw& draw = device.log[0];
        EXPECT_EQ(draw.colour, c.alpha << 24 | 0xFFFFFF);
        EXPECT_EQ(draw.material->textures[0], &picture);
        // The reflected ray leaves the water at the angle at which it arrived.
        EXPECT_NEAR(draw.place.y, 0, 1e-6f);
        EXPECT_NEAR(draw.place.x / c.eye, (8 - draw.place.x) / c.driver, 1e-5f);
        EXPECT_NEAR(draw.place.z, draw.place.x / 2, 1e-5f);
    }
}
