#include "physics/box_collider.h"
#include "physics/random.h"
#include "physics/scene.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <limits>

namespace
{
int Collide(const SceneBody& a, const SceneBody& b, std::span<ContactPoint, kMaxBoxContacts> out,
            int budget = 8)
{
    return CollideBodyBoxes(a.body, b.body, out, budget);
}
} // namespace

TEST(Boxes, TouchExactlyWhenTheyOverlapAndPushApart)
{
    Random random(1);
    int touching = 0;
    for (int run = 0; run < 5000; ++run)
    {
        const auto half = [&] { return Vector3{1.2f, 1.2f, 1.2f} + random.Point(1.1f); };
        SceneBody a(half(), 1.0f, {}), b(half(), 1.0f, {});
        a.body.SetPose(random.Pose(1.5f));
        b.body.SetPose(random.Pose(1.5f));
        const auto overlap = [&] { return BoxesOverlap(a.body, a.shape.box, b.shape.box, b.body); };

        ContactPoint contacts[kMaxBoxContacts];
        const int count = Collide(a, b, contacts);
        ASSERT_EQ(count > 0, overlap()) << run;
        if (count == 0)
            continue;
        ++touching;
        // All points push along the same normal; none pushes farther than needed to separate the boxes.
        float depth = 0.0f;
        for (int i = 0; i < count; ++i)
        {
            EXPECT_NEAR(Length(contacts[i].normal), 1.0f, 1e-4f);
            depth = std::max(depth, contacts[i].depth);
        }
        const Vector3 place = a.body.Position();
        a.body.pose.SetTranslation(place + contacts[0].normal * (depth - 0.01f));
        EXPECT_TRUE(depth < 0.01f || overlap()) << run;
        a.body.pose.SetTranslation(place + contacts[0].normal * (depth + 10.0f));
        EXPECT_FALSE(overlap()) << run;
    }
    EXPECT_GT(touching, 1000);
}

// The cross product of parallel edges is only noise, which must not pass for a separating axis.
TEST(Boxes, NearlyAlignedCratesNeverComeApart)
{
    Random random(2);
    for (int run = 0; run < 5000; ++run)
    {
        SceneBody a({0.5f, 0.5f, 0.5f}, 1.0f, {}), b({0.5f, 0.5f, 0.5f}, 1.0f, {});
        Matrix4 turn;
        MatrixRotationEuler(turn, random.Between(-1e-7f, 1e-7f), random.Between(-1e-7f, 1e-7f),
                            random.Between(-1e-7f, 1e-7f));
        const Matrix4 pose = random.Pose(20.0f);
        Matrix4 above = turn;
        above.SetTranslation({random.Between(-0.4f, 0.4f), 0.99f, random.Between(-0.4f, 0.4f)});
        MatrixMultiplyAffine(above, above, pose);
        a.body.SetPose(pose);
        b.body.SetPose(above);
        ContactPoint contacts[kMaxBoxContacts];
        ASSERT_GE(Collide(a, b, contacts), 4) << run;
        ASSERT_NEAR(contacts[0].depth, 0.01f, 0.001f) << run;
    }
}

TEST(Boxes, KeepTheContactsThatHold)
{
    SceneBody floor({5.0f, 0.5f, 5.0f}, 1.0f, {}), crate({1.0f, 0.5f, 1.0f}, 1.0f, {0.0f, 0.98f, 0.0f});
    Matrix4 tilted;
    MatrixRotationZ(tilted, -0.01f); // its +x side is deepest
    tilted.SetTranslation(crate.body.Position());
    crate.body.SetPose(tilted);

    ContactPoint contacts[kMaxBoxContacts];
    EXPECT_EQ(Collide(crate, floor, contacts, 8), 4);
    EXPECT_EQ(Collide(crate, floor, contacts, 1), 1);
    EXPECT_GT(contacts[0].position.x, 0.9f);
    EXPECT_GT(contacts[0].normal.y, 0.99f); // towards the first

    // The two halves collide separately, each with its share of the contact budget.
    const Box halves[2] = {{{-0.5f, 0.0f, 0.0f}, {0.5f, 0.5f, 1.0f}},
                           {{0.5f, 0.0f, 0.0f}, {0.5f, 0.5f, 1.0f}}};
    crate.shape.subBoxes = halves;
    crate.body.flags |= BodyFlags::TwoBoxes;
    EXPECT_EQ(Collide(crate, floor, contacts, 8), 8);
    EXPECT_EQ(Collide(floor, crate, contacts, 1), 2);
    floor.body.flags |= BodyFlags::TwoBoxes;
    EXPECT_EQ(Collide(crate, floor, contacts, 8), 4);
}

TEST(Boxes, KeepContactsSpreadOut)
{
    const Vector2 square[] = {{-1, -1}, {0, -1}, {1, -1}, {1, 1}, {0, 1}, {-1, 1}};
    const Vector2 sliver[] = {{-1, 0}, {0, 0}, {1, 0}, {0.5f, 0}, {0, 0}};
    int chosen[4];
    CullContactPoints(square, 0, chosen);
    EXPECT_EQ(std::vector<int>(chosen, chosen + 4), (std::vector{0, 2, 3, 5}));

    // A sliver without an area still has a centre.
    CullContactPoints(sliver, 2, chosen);
    std::sort(chosen, chosen + 4);
    EXPECT_EQ(std::unique(chosen, chosen + 4), chosen + 4);
    EXPECT_LT(chosen[3], 5);

    // Bodies whose positions overflowed.
    const float lost = std::numeric_limits<float>::infinity();
    const Vector2 nowhere[] = {{lost, 0}, {-lost, 0}, {0, lost}, {0, -lost}, {lost, lost}};
    CullContactPoints(nowhere, 1, chosen);
    EXPECT_EQ(std::vector<int>(chosen, chosen + 4), (std::vector{1, 1, 1, 1}));
}
