#include "core/maths.h"

#include <gtest/gtest.h>

#include <limits>

namespace
{
constexpr float kPi = 3.14159265f;

// The largest difference between two elements.
float Difference(const Matrix4& a, const Matrix4& b)
{
    float largest = 0.0f;
    for (int i = 0; i < 16; ++i)
        largest = std::max(largest, std::fabs(a.m[i / 4][i % 4] - b.m[i / 4][i % 4]));
    return largest;
}

float Difference(const Quaternion& a, const Quaternion& b)
{
    return std::sqrt((a.x - b.x) * (a.x - b.x) + (a.y - b.y) * (a.y - b.y) + (a.z - b.z) * (a.z - b.z) +
                     (a.w - b.w) * (a.w - b.w));
}

float Difference(const Vector3& a, const Vector3& b)
{
    return Length(a - b);
}

Matrix4 Euler(float x, float y, float z, const Vector3& position = {})
{
    Matrix4 m;
    MatrixRotationEuler(m, x, y, z);
    m.SetTranslation(position);
    return m;
}

Matrix4 Transposed(const Matrix4& m)
{
    Matrix4 out;
    for (int r = 0; r < 4; ++r)
        for (int c = 0; c < 4; ++c)
            out[r][c] = m[c][r];
    return out;
}

// The full product by definition.
Matrix4 Product(const Matrix4& a, const Matrix4& b)
{
    Matrix4 out;
    for (int r = 0; r < 4; ++r)
        for (int c = 0; c < 4; ++c)
            out[r][c] = a[r][0] * b[0][c] + a[r][1] * b[1][c] + a[r][2] * b[2][c] + a[r][3] * b[3][c];
    return out;
}
} // namespace

TEST(Matrix, RotatesPointsAsRowVectors)
{
    Matrix4 x, y, z, axis;
    MatrixRotationX(x, kPi / 2);
    MatrixRotationY(y, kPi / 2);
    MatrixRotationZ(z, kPi / 2);
    EXPECT_LT(Difference(TransformPoint({0, 1, 0}, x), {0, 0, 1}), 1e-6f);
    EXPECT_LT(Difference(TransformPoint({0, 0, 1}, y), {1, 0, 0}), 1e-6f);
    EXPECT_LT(Difference(TransformPoint({1, 0, 0}, z), {0, 1, 0}), 1e-6f);

    MatrixRotationX(x, 0.3f);
    MatrixRotationY(y, 0.5f);
    MatrixRotationZ(z, 0.7f);
    EXPECT_LT(Difference(Euler(0.3f, 0.5f, 0.7f), Product(Product(x, y), z)), 1e-6f);

    // A rotation around an axis turns the other way.
    MatrixRotationAxis(axis, {1, 0, 0}, -0.3f);
    EXPECT_LT(Difference(axis, x), 1e-6f);
    MatrixRotationAxis(axis, {0.6f, 0, 0.8f}, 2.0f);
    EXPECT_LT(Difference(TransformPoint({0.6f, 0, 0.8f}, axis), {0.6f, 0, 0.8f}), 1e-6f);
}

TEST(Matrix, ProductsFollowTheirDefinitionEvenInPlace)
{
    Matrix4 a = Euler(0.3f, -0.5f, 0.7f, {1, 2, 3}), b = Euler(1.1f, 0.2f, -0.4f, {-4, 5, 6});
    const Matrix4 ab = Product(a, b);
    Matrix4 out;
    MatrixMultiplyAffine(out, a, b);
    EXPECT_LT(Difference(out, ab), 1e-5f);
    MatrixMultiplyRigidInverse(b, out, ab);
    EXPECT_LT(Difference(out, a), 1e-5f);

    // Full products include the fourth column.
    a[0][3] = 0.25f;
    b[3][3] = 0.5f;
    MatrixMultiply(out = a, out, b);
    EXPECT_LT(Difference(out, Product(a, b)), 1e-5f);
    MatrixMultiplyBA(out = a, out, b);
    EXPECT_LT(Difference(out, Product(b, a)), 1e-5f);
    MatrixMultiplyBA(out = b, a, out);
    EXPECT_LT(Difference(out, Product(b, a)), 1e-5f);
    MatrixPostMultiply(out = a, b);
    EXPECT_LT(Difference(out, Product(a, b)), 1e-5f);
}

TEST(Matrix, ProductsOfRotationPartsAgreeWithTheFullOnes)
{
    const Matrix4 a = Euler(0.3f, -0.5f, 0.7f), b = Euler(1.1f, 0.2f, -0.4f),
                  moved = Euler(1.1f, 0.2f, -0.4f, {1, 2, 3});
    const auto rowsOf = [](const Matrix4& m) -> const Matrix3Rows&
    { return reinterpret_cast<const Matrix3Rows&>(m); };
    const auto expectRows = [](const Matrix3Rows& rows, const Matrix4& expected)
    {
        for (int r = 0; r < 3; ++r)
            for (int c = 0; c < 4; ++c)
                EXPECT_NEAR(rows[r][c], expected[r][c], 1e-6f);
    };
    Matrix3Rows out;
    Matrix3Multiply(out, rowsOf(a), rowsOf(b));
    expectRows(out, Product(a, b));
    Matrix3MultiplyTransposeA(out, rowsOf(a), rowsOf(b));
    expectRows(out, Product(Transposed(a), b));
    Matrix3MultiplyTransposeB(out, rowsOf(a), rowsOf(b));
    expectRows(out, Product(a, Transposed(b)));
    Matrix3PostMultiply(out, moved);
    expectRows(out, Product(Product(a, Transposed(b)), b));

    Matrix43 m43 = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {4, 5, 6}};
    Matrix43PostMultiplyAffine(m43, moved);
    EXPECT_LT(Difference({m43[1][0], m43[1][1], m43[1][2]}, moved.Row(1)), 1e-6f);
    EXPECT_LT(Difference({m43[3][0], m43[3][1], m43[3][2]}, TransformPoint({4, 5, 6}, moved)), 1e-6f);
}

TEST(Matrix, InverseUndoesAnyAffineMatrix)
{
    Matrix4 m = Euler(0.3f, -0.5f, 0.7f, {1, 2, 3});
    m.SetRow(0, m.Row(0) * 3.0f);
    m.SetRow(1, m.Row(1) + m.Row(2));
    Matrix4 inverse;
    MatrixInverseAffine(m, inverse);
    EXPECT_LT(Difference(Product(m, inverse), Matrix4{}), 1e-6f);
    MatrixInvertAffine(m);
    EXPECT_EQ(Difference(m, inverse), 0.0f);

    MatrixOrthonormalize(m);
    const Matrix4 turned = Transposed(m);
    EXPECT_LT(Difference(Product(m, turned).Row(0), {1, 0, 0}), 1e-6f);
    EXPECT_LT(Difference(Product(m, turned).Row(2), {0, 0, 1}), 1e-6f);
}

TEST(Quaternion, AgreesWithTheMatrix)
{
    // Half turns, and a third of a turn, whose trace is 0, take the other branch.
    const struct
    {
        Vector3 axis;
        float angle;
    } cases[] = {{{0, 0, 2}, 0.5f}, {{1, 2, 3}, 2.5f}, {{3, 0, 0}, kPi},
                 {{0, 1, 0}, kPi},  {{0, 0, 1}, kPi},  {{1, 1, 1}, 2 * kPi / 3}};
    for (const auto& row : cases)
    {
        Quaternion q, back;
        Matrix4 fromQuaternion, fromAxis;
        QuaternionFromAxisAngle(row.axis, q, row.angle);
        MatrixFromQuaternion(fromQuaternion, q);
        MatrixRotationAxis(fromAxis, Normalized(row.axis), -row.angle);
        EXPECT_LT(Difference(fromQuaternion, fromAxis), 1e-6f);
        QuaternionFromMatrix(fromQuaternion, back);
        const Quaternion opposite{-back.x, -back.y, -back.z, -back.w};
        EXPECT_LT(std::min(Difference(q, back), Difference(q, opposite)), 1e-6f);
    }
    Matrix4 m;
    m.SetTranslation({1, 2, 3});
    MatrixFromQuaternion(m, {});
    EXPECT_EQ(m.Translation(), (Vector3{1, 2, 3}));
}

TEST(Quaternion, SlerpTurnsEvenlyAndReachesBothEnds)
{
    const Quaternion start;
    const auto turned = [](float angle)
    {
        Quaternion q;
        QuaternionFromAxisAngle({0, 1, 0}, q, angle);
        return q;
    };
    // Does not pick the shorter arc, and opposite ends are joined through a perpendicular rotation.
    for (const Quaternion& end : {turned(1.0f), turned(5.0f), start, Quaternion{0, 0, 0, -1}})
    {
        Quaternion first, last;
        QuaternionSlerp(first, start, end, 0.0f);
        QuaternionSlerp(last, start, end, 1.0f);
        EXPECT_LT(Difference(first, start), 1e-6f);
        EXPECT_LT(Difference(last, end), 1e-6f);
    }
    Quaternion q;
    QuaternionSlerp(q, start, turned(5.0f), 0.25f);
    EXPECT_LT(Difference(q, turned(1.25f)), 1e-6f);
    QuaternionSlerp(q, start, {0, 0, 0, -1}, 0.5f);
    EXPECT_NEAR(q.w, 0.0f, 1e-6f);
    EXPECT_NEAR(Difference(q, {0, 0, 0, 0}), 1.0f, 1e-6f);
}

TEST(Geometry, PointAndTriangle)
{
    const Vector3 a{0, 0, 0}, b{4, 0, 0}, c{0, 4, 0};
    const struct
    {
        Vector3 point, closest;
        bool isInside;
    } cases[] = {
        {{1, 1, 2}, {1, 1, 0}, true},      {{0, 0, 1}, {0, 0, 0}, true},   {{4, 0, 0}, {4, 0, 0}, true},
        {{0, 4, 0}, {0, 4, 0}, true},      {{2, 2, 0}, {2, 2, 0}, true},   {{3, 3, 1}, {2, 2, 0}, false},
        {{-1, 2, 0}, {0, 2, 0}, false},    {{2, -1, 0}, {2, 0, 0}, false}, {{-1, -1, 0}, {0, 0, 0}, false},
        {{-1, 6, 0}, {0, 4, 0}, false},    {{6, -1, 0}, {4, 0, 0}, false}, {{7, 1, 0}, {4, 0, 0}, false},
        {{5, -0.5f, 0}, {4, 0, 0}, false}, {{-2, 1, 0}, {0, 1, 0}, false},
    };
    for (const auto& row : cases)
    {
        SCOPED_TRACE(testing::Message() << row.point.x << " " << row.point.y);
        Vector3 closest;
        EXPECT_NEAR(PointTriangleDistanceSq(row.point, b - a, c - a, &closest, a),
                    LengthSq(row.point - row.closest), 1e-5f);
        EXPECT_LT(Difference(closest, row.closest), 1e-6f);
        EXPECT_EQ(PointInTriangle(a, row.point, b, c), row.isInside);
    }
}

TEST(Geometry, ClosestPointOnSegmentStopsAtTheEnds)
{
    const Segment segment{{1, 0, 0}, {2, 0, 0}};
    const float nan = std::numeric_limits<float>::quiet_NaN();
    Vector3 closest;
    for (const auto& [x, expected] : {std::pair{0.0f, 1.0f}, {1.5f, 1.5f}, {9.0f, 3.0f}, {nan, 1.0f}})
    {
        ClosestPointOnSegment(closest, {x, 5, 0}, segment);
        EXPECT_EQ(closest, (Vector3{expected, 0, 0}));
    }
}

TEST(Geometry, SweptSphereTouchesTheEdgeOrItsFirstEnd)
{
    const Segment edge{{0, 0, 0}, {0, 0, 4}};
    const struct
    {
        const char* name;
        Segment path;
        float hit;         // share of the path, before the call
        float expectedHit; // unchanged if nothing touches
        Vector3 contact;
    } cases[] = {
        {"across", {{-5, 0, 1}, {8, 0, 0}}, 1.0f, 0.5f, {0, 0, 1}},
        {"at the first end", {{-5, 0, 0}, {8, 0, 0}}, 1.0f, 0.5f, {0, 0, 0}},
        {"before the first end", {{-5, 0, -0.6f}, {8, 0, 0}}, 1.0f, 4.2f / 8, {0, 0, 0}},
        {"beyond the other end", {{-5, 0, 4.5f}, {8, 0, 0}}, 1.0f, 1.0f, {}},
        {"along the edge", {{0, 0, -5}, {0, 0, 8}}, 1.0f, 0.5f, {0, 0, 0}},
        {"past it", {{-5, 2, 1}, {8, 0, 0}}, 1.0f, 1.0f, {}},
        {"away from it", {{-5, 0, 1}, {-8, 0, 0}}, 1.0f, 1.0f, {}},
        {"later than something else", {{-5, 0, 1}, {8, 0, 0}}, 0.4f, 0.4f, {}},
    };
    for (const auto& row : cases)
    {
        SCOPED_TRACE(row.name);
        float hit = row.hit;
        Vector3 contact;
        EXPECT_EQ(SweepSphereEdge(edge, row.path, contact, hit, 1.0f), row.expectedHit != row.hit);
        EXPECT_NEAR(hit, row.expectedHit, 1e-5f);
        EXPECT_LT(Difference(contact, row.contact), 1e-5f);
    }
}

TEST(Geometry, RayMeetsSegmentBetweenItsEnds)
{
    const Vector3 a{2, -1, 0}, b{2, 3, 0};
    float t = 0, u = 0;
    EXPECT_TRUE(IntersectRaySegment2D({0, 0, 9}, a, b, {1, 0, 9}, t, u));
    EXPECT_EQ(t, 2.0f);
    EXPECT_EQ(u, 0.25f);
    EXPECT_FALSE(IntersectRaySegment2D({3, 0, 0}, a, b, {1, 0, 0}, t, u)) << "behind";
    EXPECT_FALSE(IntersectRaySegment2D({0, 3, 0}, a, b, {1, 0, 0}, t, u)) << "through the end";
    EXPECT_FALSE(IntersectRaySegment2D({0, 0, 0}, a, b, {0, 1, 0}, t, u)) << "parallel";
}

TEST(FastPow, IsNearThePowerAndNeverBelowNothing)
{
    for (float t : {0.01f, 0.5f, 2.0f, 8.0f, 64.0f})
        for (float b = 1.0f; b > 1e-20f; b *= 0.93f)
        {
            const float power = FastPow(b, t);
            EXPECT_GE(power, 0.0f) << b << "^" << t;
            EXPECT_LE(power, 1.0f) << b << "^" << t;
            EXPECT_NEAR(power, std::pow(b, t), 0.14f) << b << "^" << t;
        }
}

TEST(Fpu, RoundsToNearestWithoutTraps)
{
    std::fenv_t before;
    std::fegetenv(&before);
    feenableexcept(FE_DIVBYZERO);
    std::fesetround(FE_UPWARD);
    SetFpuSinglePrecision();
    volatile float zero = 0.0f, third = 3.0f;
    EXPECT_EQ(1.0f / zero, std::numeric_limits<float>::infinity());
    EXPECT_EQ(1.0f / third, 0x1.555556p-2f);
    EXPECT_EQ(-1.0f / third, -0x1.555556p-2f);
    std::fesetenv(&before);
}
