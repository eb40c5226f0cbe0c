#include "render/camera_node.h"
#include "render/mesh_node.h"
#include "world/track_scene.h"

#include <gtest/gtest.h>

namespace
{
// A view along z, with a field of view of 90 degrees and a depth of 100.
class TrackSceneTest : public ::testing::Test
{
protected:
    TrackSceneTest() { camera_.projection = {-1, 1, -1, 1, 1, 100}; }

    bool IsSeen(const Renderable& object, float pixelScale = 500)
    {
        std::vector<VisibleObject> visible;
        scene_.CullForView(visible, camera_, pixelScale);
        int times = 0;
        for (const VisibleObject& seen : visible)
            times += seen.object == &object;
        EXPECT_LE(times, 1);
        return times > 0;
    }
    static void Place(MeshNode& node, const Vector3& position)
    {
        node.local.SetTranslation(position);
        node.UpdateWorldMatrices();
    }

    CameraNode camera_;
    TrackScene scene_;
};
} // namespace

TEST_F(TrackSceneTest, FindsObjectsAfterTheyMove)
{
    MeshNode nodes[3];
    for (MeshNode& node : nodes)
    {
        node.bounds = {{}, {}, {0, 1, 0}, 2};
        Place(node, {0, 0, 50});
        scene_.Insert(node);
    }
    EXPECT_TRUE(IsSeen(nodes[1]));
    Place(nodes[1], {0, 0, -50});
    EXPECT_TRUE(IsSeen(nodes[1])) << "until the scene is updated";
    scene_.FlushPendingUpdates();
    EXPECT_FALSE(IsSeen(nodes[1]));
    Place(nodes[1], {0, 0, -50});
    Place(nodes[2], {0, 0, -50});
    scene_.RemoveObject(nodes[1]);
    scene_.RemoveObject(nodes[1]);
    EXPECT_EQ(nodes[1].spatialEntry, nullptr);
    scene_.FlushPendingUpdates();
    EXPECT_TRUE(IsSeen(nodes[0]));
    EXPECT_FALSE(IsSeen(nodes[2]));
}

TEST_F(TrackSceneTest, CullsObjectsSmallerThanAPixel)
{
    MeshNode node;
    node.bounds = {{}, {}, {}, 0.1f};
    Place(node, {0, 0, 60});
    scene_.Insert(node);
    EXPECT_TRUE(IsSeen(node, 600)); // a radius of 1.1 pixels
    EXPECT_FALSE(IsSeen(node, 500));
    scene_.RemoveObject(node);
    scene_.Insert(node, 1.0f);
    EXPECT_TRUE(IsSeen(node, 500)) << "it is treated as larger";
}
