/*
 * Bounds a turned box with an axis-aligned one, and tests two turned boxes for overlap by looking
 * for an axis that separates them. Neither function computes contacts.
 */
#include "physics/box.h"

#include "physics/rigid_body.h"

Box BodyBoundsInFrame(const Matrix4& pose, const Box& box)
{
    // Each box axis adds its absolute share to each frame axis. Half sizes 2, 1, 1 turned by 90
    // degrees about y become 1, 1, 2.
    Vector3 half;
    for (int k = 0; k < 3; ++k)
        half[k] = std::fabs(box.half.x * pose[0][k]) + std::fabs(box.half.y * pose[1][k]) +
                  std::fabs(box.half.z * pose[2][k]);
    return {TransformPoint(box.centre, pose), half};
}

bool BoxesOverlap(const RigidBody& bodyA, const Box& boxA, const Box& boxB, const RigidBody& bodyB)
{
    // Everything is in A's frame. Nearly parallel edges have a cross product close to zero, whose rounding
    // noise must not look like a gap.
    constexpr float kTolerance = 1e-6f;
    const Vector3 &a = boxA.half, &b = boxB.half;
    const Vector3 t = TransformDirectionInverse(
        TransformPoint(boxB.centre, bodyB.pose) - TransformPoint(boxA.centre, bodyA.pose), bodyA.pose);
    float r[3][3], q[3][3]; // A's axis i along B's axis j
    for (int j = 0; j < 3; ++j)
    {
        const Vector3 axis = TransformDirectionInverse(bodyB.pose.Row(j), bodyA.pose);
        for (int i = 0; i < 3; ++i)
        {
            r[i][j] = axis[i];
            q[i][j] = std::fabs(axis[i]) + kTolerance;
        }
    }

    // The face axes of A. The comparison is strict, so boxes that just touch count as overlapping.
    for (int i = 0; i < 3; ++i)
        if (std::fabs(t[i]) > a[i] + b.x * q[i][0] + b.y * q[i][1] + b.z * q[i][2])
            return false;
    for (int j = 0; j < 3; ++j)
        if (std::fabs(t.x * r[0][j] + t.y * r[1][j] + t.z * r[2][j]) >
            a.x * q[0][j] + a.y * q[1][j] + a.z * q[2][j] + b[j])
            return false;
    for (int i = 0; i < 3; ++i)
    {
        const int i1 = (i + 1) % 3, i2 = (i + 2) % 3;
        for (int j = 0; j < 3; ++j)
        {
            const int j1 = (j + 1) % 3, j2 = (j + 2) % 3;
            // The cross product of two edges is not normalised. Its length scales both sides
            // alike, so the answer stays the same.
            if (std::fabs(t[i2] * r[i1][j] - t[i1] * r[i2][j]) >
                a[i1] * q[i2][j] + a[i2] * q[i1][j] + b[j1] * q[i][j2] + b[j2] * q[i][j1])
                return false;
        }
    }
    // None of the 15 axes, 3 + 3 + 9, shows a gap, which proves that convex boxes overlap.
    return true;
}
