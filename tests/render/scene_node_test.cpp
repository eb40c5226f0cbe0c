#include "render/camera_node.h"
#include "render/mesh_node.h"
#include "render/render_queue.h"

#include <gtest/gtest.h>

#include <memory>

namespace
{
// Stands in for an entry of the track's quadtree: nodes only check whether they have one.
QuadtreeEntry* const kSomePlace = reinterpret_cast<QuadtreeEntry*>(16);

Matrix4 At(float x, float y = 0, float z = 0)
{
    Matrix4 m;
    m.SetTranslation({x, y, z});
    return m;
}

std::vector<RegisteredNode*> TakeMoved()
{
    for (RegisteredNode* node : PendingUpdateList())
        node->listed = false;
    return std::exchange(PendingUpdateList(), {});
}
} // namespace

TEST(SceneNode, ChildrenFollowTheirParent)
{
    // root (1) - body (+10) - wheel (+100), door (+1000, fixed at 7) - handle (+1)
    SceneNode root, body, wheel, door, handle, stranger;
    body.AttachTo(root);
    door.AttachTo(body);
    handle.AttachTo(door);
    wheel.AttachTo(stranger);
    wheel.AttachTo(body);
    EXPECT_EQ(stranger.FirstChild(), nullptr);
    EXPECT_EQ(body.FirstChild(), &wheel);
    root.local = At(1);
    body.local = At(10);
    wheel.local = At(100);
    door.local = At(1000);
    door.fixed = true;
    door.world = At(7);
    handle.local = At(1);
    for (SceneNode* node : {&root, &body, &wheel, &door, &handle})
        node->spatialEntry = kSomePlace;

    root.UpdateWorldMatrices();
    EXPECT_EQ(wheel.world.Translation().x, 111);
    EXPECT_EQ(door.world.Translation().x, 7);
    EXPECT_EQ(handle.world.Translation().x, 8);
    EXPECT_EQ(PendingUpdateList(), (std::vector<RegisteredNode*>{&root, &body, &wheel, &handle}));
    root.UpdateWorldMatrices();
    EXPECT_EQ(TakeMoved().size(), 4) << "each once";

    // Only the subtree, not its neighbours.
    body.local = At(20);
    wheel.local = At(200);
    wheel.UpdateWorldMatrices();
    EXPECT_EQ(wheel.world.Translation().x, 211);
    EXPECT_EQ(TakeMoved(), std::vector<RegisteredNode*>{&wheel});
    door.HideSubtree();
    EXPECT_TRUE(handle.hidden);
    EXPECT_FALSE(wheel.hidden);
}

TEST(SceneNode, LeavesNoTraceWhenDeleted)
{
    SceneNode root, last;
    auto middle = std::make_unique<SceneNode>();
    SceneNode grandchild;
    last.AttachTo(root);
    middle->AttachTo(root);
    grandchild.AttachTo(*middle);
    for (SceneNode* node : {&root, middle.get(), &grandchild, &last})
        node->spatialEntry = kSomePlace;
    root.UpdateWorldMatrices();
    middle.reset();
    EXPECT_EQ(root.FirstChild(), &last);
    EXPECT_EQ(grandchild.Parent(), nullptr);
    EXPECT_EQ(TakeMoved(), (std::vector<RegisteredNode*>{&root, &grandchild, &last}));
}

TEST(MeshNode, DrawsTheMeshForItsDistance)
{
    Surface fine, coarse, unseen;
    fine.flags = 3;
    coarse.flags = 5;
    unseen.flags = 5 | Surface::kNotDrawn;
    const Mesh meshes[] = {{{}, {&fine}}, {{}, {&coarse, &unseen}}};
    MeshNode node;
    node.lods = {{{&meshes[0], 99}, {&meshes[1], 10}, {nullptr, 20}}, 3};
    node.drawParameter = 0x12340001;
    CameraNode camera;
    camera.lodScale = 0.5f;

    struct Case
    {
        float distance;
        int forced;
        bool isHidden;
        Surface* drawn;
    };
    for (const Case& c :
         {Case{2, -1, false, &fine}, Case{20, -1, false, &fine}, Case{21, -1, false, &coarse},
          Case{41, -1, false, nullptr}, Case{41, 0, false, &fine}, Case{2, -1, true, nullptr}})
    {
        SCOPED_TRACE(c.distance);
        RenderQueue queue;
        node.world = At(0, 0, c.distance);
        node.lods.forcedLevel = c.forced;
        node.hidden = c.isHidden;
        node.Submit(camera, 0, queue);
        EXPECT_EQ(queue.Entries(3).size(), c.drawn == &fine ? 1 : 0);
        EXPECT_EQ(queue.Entries(5).size(), c.drawn == &coarse ? 1 : 0);
        if (c.drawn)
        {
            const RenderQueueEntry& entry = queue.Entries(c.drawn->Bucket())[0];
            EXPECT_EQ(entry.surface, c.drawn);
            EXPECT_EQ(entry.context, &node.world);
            EXPECT_EQ(entry.depth, c.distance); // not affected by the LOD scale
            EXPECT_EQ(entry.parameter, node.drawParameter);
        }
    }

    // With bones, all surfaces go into one bucket.
    const Matrix4 bone;
    node.bones = {1, &bone};
    node.hidden = false;
    node.lods.forcedLevel = 1;
    RenderQueue queue;
    node.Submit(camera, 0, queue);
    EXPECT_EQ(queue.Entries(BUCKET_SKINNED).size(), 2);
    EXPECT_EQ(queue.Entries(BUCKET_SKINNED)[0].context, &node.bones);
}

TEST(CameraNode, RemembersItsLastEightViews)
{
    CameraNode camera;
    camera.local = At(-1);
    camera.ResetViewHistory();
    for (const Matrix4& view : camera.viewHistory)
        EXPECT_EQ(view.Translation().x, 1);
    for (int i = 1; i <= 9; ++i)
    {
        camera.local = At(static_cast<float>(-10 * i));
        camera.PushViewHistory();
    }
    for (int i = 0; i < 8; ++i)
        EXPECT_EQ(camera.viewHistory[i].Translation().x, 90 - 10 * i);
}
