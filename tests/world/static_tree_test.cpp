#include "render/camera_node.h"
#include "support/fixed_things.h"
#include "writers/visibility_writer.h"

#include <gtest/gtest.h>

#include <deque>
#include <random>
#include <set>

namespace
{
struct Thing : Renderable
{
    Thing() : Renderable(RENDERABLE_TRACK_DECORATION) {}
};

FrustumPlanes ViewOf(const CameraNode& camera)
{
    Matrix4 viewProjection;
    MatrixInverseAffine(camera.world, viewProjection);
    MatrixPostMultiply(viewProjection, BuildProjectionMatrix(camera.projection));
    return Frustum::FromMatrix(viewProjection);
}

// A linear search over all objects must find the same ones, with the same planes.
TEST(StaticTree, MatchesALinearSearch)
{
    std::mt19937 random(5);
    std::uniform_real_distribution<float> place(-200, 200), size(0.1f, 30), angle(-3, 3);
    for (const int count : {0, 1, 8, 9, 700})
    {
        std::deque<Thing> things(count);
        std::vector<LeafBox> boxes;
        FixedThings fixed;
        for (Thing& thing : things)
        {
            boxes.push_back(
                {{place(random), place(random), place(random)}, {size(random), size(random), size(random)}});
            fixed.Add(thing, boxes.back().centre, boxes.back().half);
        }
        TrackScene scene;
        fixed.StandIn(scene);
        for (int view = 0; view < 20; ++view)
        {
            CameraNode camera;
            camera.projection = {-1, 1, -0.7f, 0.7f, 1, 250};
            MatrixRotationY(camera.world, angle(random));
            camera.world.SetTranslation({place(random), place(random), place(random)});
            const FrustumPlanes frustum = ViewOf(camera);
            std::set<const Renderable*> expected;
            for (size_t i = 0; i < boxes.size(); ++i)
                if (uint32_t mask = FrustumPlanes::kAll;
                    frustum.SeesBox(boxes[i].centre, boxes[i].half, mask))
                    expected.insert(&things[i]);

            std::vector<VisibleObject> visible;
            scene.CullForView(visible, camera, 1000);
            std::set<const Renderable*> found;
            for (const VisibleObject& seen : visible)
                found.insert(seen.object);
            EXPECT_EQ(found, expected) << count << " objects, view " << view;
            EXPECT_EQ(found.size(), visible.size()) << "each object once";
        }
    }
}

// Two rooms beside a street: from inside a room, one sees the room and the street.
class Rooms : public testing::Test
{
protected:
    static constexpr int kObjects = 30;

    Rooms()
    {
        VisibilitySource source{.minimum = {-10, 0, -10}, .maximum = {10, 5, 10}};
        source.planes = {{{1, 0, 0}, 0, -1, 1}, {{0, 0, 1}, -5, -2, -3}};
        source.cells.assign(3, std::vector<bool>(10));
        for (int cell = 0; cell < 3; ++cell)
            source.cells[cell][cell] = source.cells[cell][9] = cell != 2; // nothing is visible from the third
        for (int i = 0; i < kObjects; ++i)
            source.clusters.push_back(static_cast<int16_t>(i % 10));
        source.clusters[29] = -1;
        set_.Read(WriteVisibility(source), "rooms");
    }

    int CountFrom(const Vector3& place) const
    {
        const VisibilitySet::View view = set_.From(place);
        int count = 0;
        for (uint32_t i = 0; i < kObjects; ++i)
            count += view.IsVisible(i);
        return count;
    }

    VisibilitySet set_;
};

TEST_F(Rooms, HideWhatCannotBeSeenFromThem)
{
    EXPECT_TRUE(set_.From({-5, 1, 0}).IsVisible(0));
    EXPECT_FALSE(set_.From({-5, 1, 0}).IsVisible(1));
    EXPECT_TRUE(set_.From({5, 1, 0}).IsVisible(11));
    EXPECT_TRUE(set_.From({5, 1, 0}).IsVisible(9));
    EXPECT_FALSE(set_.From({5, 1, 0}).IsVisible(29)) << "it is in no cluster";
    EXPECT_EQ(CountFrom({-5, 1, 0}), 5);
    EXPECT_EQ(CountFrom({5, 1, 7}), 0);
    EXPECT_EQ(CountFrom({5, 6, 7}), kObjects) << "above the box";
    EXPECT_TRUE(set_.From({5, 1, 7}).IsVisible(kObjects)) << "an object that is not in the file";
}
} // namespace
