#include "render/frustum.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

namespace
{
constexpr ProjectionRecord kProjection{-0.8f, 0.8f, -0.5f, 0.7f, 1, 50};

Matrix4 SomeCamera()
{
    Matrix4 camera;
    MatrixRotationEuler(camera, 0.3f, -0.8f, 0.2f);
    camera.SetTranslation({5, 6, 7});
    return camera;
}

FrustumPlanes PlanesOf(const Matrix4& camera)
{
    Matrix4 m;
    MatrixInverseAffine(camera, m);
    MatrixPostMultiply(m, BuildProjectionMatrix(kProjection));
    return Frustum::FromMatrix(m);
}
} // namespace

TEST(Frustum, ContainsWhatTheProjectionPutsOnTheScreen)
{
    const Matrix4 camera = SomeCamera();
    const FrustumPlanes planes = PlanesOf(camera);
    const Frustum frustum = Frustum::FromCamera(camera, kProjection);
    std::mt19937 random(1);
    std::uniform_real_distribution<float> side(-60, 60), depth(-10, 60);
    int inside = 0;
    for (int i = 0; i < 20000; ++i)
    {
        const Vector3 inView{side(random), side(random), depth(random)};
        const float scale = kProjection.nearPlane / inView.z;
        // How far inside it is, measured from the nearest edge.
        const float margin =
            std::min({inView.z - 1, 50 - inView.z, inView.x * scale + 0.8f, 0.8f - inView.x * scale,
                      inView.y * scale + 0.5f, 0.7f - inView.y * scale});
        if (std::abs(margin) < 1e-4f)
            continue;
        const bool isSeen = inView.z > 0 && margin > 0;
        inside += isSeen;
        const Vector3 point = TransformPoint(inView, camera);
        uint32_t mask = FrustumPlanes::kAll;
        ASSERT_EQ(planes.SeesSphere(point, 0, mask), isSeen)
            << inView.x << ", " << inView.y << ", " << inView.z;
        ASSERT_EQ(frustum.ContainsBox(point, point), isSeen)
            << inView.x << ", " << inView.y << ", " << inView.z;
    }
    EXPECT_GT(inside, 500);
}

TEST(Frustum, BoxesMayReachBeyondAPlane)
{
    const FrustumPlanes planes = PlanesOf(Matrix4());
    struct Case
    {
        Vector3 centre;
        float half;
        bool isSeen;
        uint32_t mask; // planes that it intersects
    };
    for (const Case& c : {Case{{0, 0, 20}, 1, true, 0},
                          {{0, 0, 1}, 0.1f, true, 1},                   // near
                          {{0, 0, 50}, 1, true, 2},                     // far
                          {{-8, 0, 10}, 1, true, 4},                    // left
                          {{8, 7, 10}, 1, true, 8 | 16},                // right and top
                          {{0, -5, 10}, 1, true, 32},                   // bottom
                          {{0, 0, 25}, 100, true, FrustumPlanes::kAll}, // the view frustum is inside the box
                          {{-12, 0, 10}, 1, false, 0},
                          {{0, 0, -5}, 1, false, 0}})
    {
        uint32_t mask = FrustumPlanes::kAll;
        EXPECT_EQ(planes.SeesBox(c.centre, {c.half, c.half, c.half}, mask), c.isSeen)
            << c.centre.x << c.centre.z;
        if (c.isSeen)
        {
            EXPECT_EQ(mask, c.mask) << c.centre.x << ", " << c.centre.z;
        }
        uint32_t none = 0;
        EXPECT_TRUE(planes.SeesBox(c.centre, {c.half, c.half, c.half}, none)) << "no plane is tested twice";
    }
}
