#include "render/camera_node.h"
#include "render/render_queue.h"
#include "render/track_objects.h"
#include "support/draw_log.h"

#include "support/drawing.h"

#include <gtest/gtest.h>

#include <deque>

namespace
{
constexpr uint32_t kRed = 0xFFFF0000, kGreen = 0xFF00FF00, kBlue = 0xFF0000FF;
constexpr uint32_t kHalfRed = 0x80FF0000, kHalfBlue = 0x800000FF;
constexpr int kBucket = 3;

// Upright rectangles of one colour, seen by a camera that looks along z, where one unit is one pixel and y
// points up.
class DrawnQueue : public ::testing::Test
{
protected:
    DrawnQueue()
    {
        device_.LoadShaders();
        device_->BeginScene(0);
        device_->SetCamera(Matrix4());
        device_->SetProjection({0, 64, 0, 64, 0, 100, true});
        device_->Clear(0xFF000000, 1.0f, CLEAR_COLOUR | CLEAR_DEPTH);
    }

    Material& NewMaterial(uint32_t blendMode)
    {
        Material& material = materials_.emplace_back();
        material.shader = device_->GetShader(16); // vertex colour only
        material.flags = MATERIAL_TWO_SIDED;
        material.blendMode = blendMode;
        return material;
    }
    void Add(Material& material, float x0, float x1, float depth, uint32_t colour)
    {
        auto& corners = corners_.emplace_back(std::array<SpriteVertex, 4>{{{x0, 64, depth, colour, 0, 0},
                                                                           {x1, 64, depth, colour, 1, 0},
                                                                           {x0, 0, depth, colour, 0, 1},
                                                                           {x1, 0, depth, colour, 1, 1}}});
        Surface& surface = surfaces_.emplace_back();
        surface.material = &material;
        surface.stride = sizeof(SpriteVertex);
        surface.primitive = PrimitiveType::TriangleStrip;
        surface.vertexCount = 4;
        surface.primitiveCount = 2;
        surface.vertexData = corners.data();
        queue_.Add(kBucket, {&surface, nullptr, depth, 0});
    }

    TestDevice device_;
    std::deque<Material> materials_;
    std::deque<std::array<SpriteVertex, 4>> corners_;
    std::deque<Surface> surfaces_;
    RenderQueue queue_;
};
} // namespace

TEST_F(DrawnQueue, BlendedSurfacesLieOverEachOtherOnce)
{
    Material &red = NewMaterial(1), &blue = NewMaterial(1);
    red.flags |= MATERIAL_NO_DEPTH_WRITE;
    blue.flags |= MATERIAL_NO_DEPTH_WRITE;
    Add(blue, 0, 40, 10, kHalfBlue); // the nearer one is added first
    Add(red, 20, 64, 50, kHalfRed);
    queue_.FlushBackToFront(kBucket);
    EXPECT_THAT(device_.Pixel(10, 10), IsColour(0xFF000080));
    EXPECT_THAT(device_.Pixel(30, 10), IsColour(0xFF400080));
    EXPECT_THAT(device_.Pixel(50, 10), IsColour(0xFF800000));
    EXPECT_TRUE(queue_.Entries(kBucket).empty());
}

TEST_F(DrawnQueue, SolidPartsHideAndSoftEdgesBlend)
{
    // Two leaves of one material, each opaque on its left and translucent on its right.
    Material& leaves = NewMaterial(1);
    Add(leaves, 0, 30, 10, kBlue);
    Add(leaves, 30, 40, 10, kHalfBlue);
    Add(leaves, 20, 50, 50, kRed);
    Add(leaves, 50, 60, 50, kHalfRed);
    Add(leaves, 35, 64, 30, kHalfBlue);
    for (bool isSoft : {true, false})
    {
        SCOPED_TRACE(isSoft);
        const std::vector<RenderQueueEntry> entries(queue_.Entries(kBucket).begin(),
                                                    queue_.Entries(kBucket).end());
        leaves.flags = MATERIAL_TWO_SIDED | MATERIAL_CUTOUT | MATERIAL_NO_DEPTH_WRITE;
        if (isSoft)
            queue_.FlushTwoPass(kBucket);
        else
            queue_.FlushSortedCutout(kBucket);
        EXPECT_THAT(device_.Pixel(10, 10), IsColour(kBlue));
        EXPECT_THAT(device_.Pixel(25, 10), IsColour(kBlue)) << "over the other leaf";
        EXPECT_THAT(device_.Pixel(32, 10), IsColour(isSoft ? 0xFF7F0080 : kBlue));
        EXPECT_THAT(device_.Pixel(37, 10), IsColour(isSoft ? 0xFF4000C0 : kBlue)) << "two edges over red";
        EXPECT_THAT(device_.Pixel(45, 10), IsColour(isSoft ? 0xFF7F0080 : kBlue));
        EXPECT_THAT(device_.Pixel(55, 10), IsColour(isSoft ? 0xFF400080 : kBlue));
        EXPECT_EQ(device_->GetRenderOption(RO_ZFUNC), ZFUNC_LESS_EQUAL);
        EXPECT_EQ(leaves.blendMode, 1);
        EXPECT_EQ(leaves.alphaReference, 8);
        device_->Clear(0xFF000000, 1.0f, CLEAR_COLOUR | CLEAR_DEPTH);
        for (const RenderQueueEntry& entry : entries)
            queue_.Add(kBucket, entry);
    }
}

TEST_F(DrawnQueue, OpaqueSurfacesHideWhatLiesBehind)
{
    Material &red = NewMaterial(0), &blue = NewMaterial(0);
    Add(blue, 0, 40, 10, kBlue);
    Add(red, 20, 64, 50, kRed);
    Add(blue, 50, 64, 70, kBlue);
    queue_.FlushSorted(kBucket);
    EXPECT_EQ(device_.Pixel(30, 10), kBlue);
    EXPECT_EQ(device_.Pixel(45, 10), kRed);
    EXPECT_EQ(device_.Pixel(55, 10), kRed);
}

TEST_F(DrawnQueue, TreesTurnToTheCameraAndFadeIntoEachOther)
{
    // More billboards than one draw can hold. All but the last are too small to be seen.
    std::vector<Billboard> billboards(5000, {{1, 1, 90}, 0, 0, {0, 0, 16, 16}, kRed});
    billboards.back() = {{32, 32, 20}, 16, 8, {0, 0, 16, 16}, 0x0000FF00};
    for (const Billboard& billboard : billboards)
        queue_.Add(BUCKET_TREE_BILLBOARDS, {nullptr, &billboard, billboard.centre.z, 0xFF000000});
    Matrix4 camera; // the camera now looks to the right, and the trees turn with it
    MatrixRotationY(camera, 0.5f);
    camera.SetTranslation(Vector3{32, 32, 20} - TransformDirection({32, 32, 20}, camera));
    device_->SetCamera(camera);
    Material& material = NewMaterial(1);
    const uint32_t flags = material.flags;
    queue_.FlushFarBillboards(BUCKET_TREE_BILLBOARDS, material);
    for (const auto& [x, y, isTree] : {std::tuple{17, 32, true},
                                       {47, 32, true},
                                       {32, 25, true},
                                       {32, 39, true},
                                       {14, 32, false},
                                       {50, 32, false},
                                       {32, 22, false},
                                       {32, 42, false}})
        EXPECT_EQ(device_.Pixel(x, y), isTree ? kGreen : 0xFF000000) << x << ", " << y;
    EXPECT_EQ(material.flags, flags);
}

TEST_F(DrawnQueue, NearbyTreesDrawTheirLeavesAndHideTheSun)
{
    // A tree twice as high as its model, with one leaf beside its trunk.
    const Billboard leaf{{4, 2, 0}, 8, 4, {0, 0, 16, 16}};
    const uint32_t colour = kGreen;
    Surface leaves;
    leaves.vertexData = &leaf;
    leaves.primitiveCount = 1;
    TrackLodObject tree;
    tree.elements = &leaves;
    tree.elementColours = &colour;
    tree.scale = {1, 2, 1};
    tree.matrix.SetRow(1, {0, 2, 0});
    tree.matrix.SetTranslation({28, 28, 20});
    const Billboard farAway{{32, 32, 20}, 8, 8, {0, 0, 16, 16}};
    tree.farBillboard = &farAway;
    const auto expectTree = [&](uint32_t expected)
    {
        for (const auto& [x, y, isTree] : {std::tuple{26, 32, true},
                                           {38, 32, true},
                                           {32, 26, true},
                                           {32, 38, true},
                                           {22, 32, false},
                                           {42, 32, false},
                                           {32, 22, false},
                                           {32, 42, false}})
            EXPECT_EQ(device_.Pixel(x, y), isTree ? expected : kBlue) << x << ", " << y;
    };

    CameraNode camera;
    camera.lodScale = 0.1f; // close up
    Material& material = NewMaterial(1);
    device_->Clear(kBlue, 1.0f, CLEAR_COLOUR | CLEAR_DEPTH);
    tree.Submit(camera, 0, queue_);
    queue_.FlushSpriteElements(BUCKET_TREE_ELEMENTS, material);
    expectTree(kGreen);

    device_->Clear(kBlue, 1.0f, CLEAR_COLOUR | CLEAR_DEPTH);
    SubmitBillboard(camera, tree, queue_);
    queue_.FlushBillboards(BUCKET_TREE_BILLBOARDS, material);
    expectTree(0xFF000000);
}

namespace
{
std::vector<const Surface*> Drawn(const DrawLog& device)
{
    std::vector<const Surface*> surfaces;
    for (const DrawLog::Draw& draw : device.log)
        surfaces.push_back(draw.surface);
    return surfaces;
}
} // namespace

TEST(RenderQueue, SortsByStateAndDrawsEachMaterialOnce)
{
    DrawLog device;
    Texture early, late;
    early.sequenceNumber = 1;
    late.sequenceNumber = 2;
    Material materials[4];
    materials[0].shader = device.GetShader(5); // the device's shaders use their index as priority
    materials[1].shader = device.GetShader(4);
    materials[1].textures[0] = &late;
    materials[2].shader = device.GetShader(4);
    materials[2].textures[0] = &early;
    const VertexBufferRef buffers[] = {device.CreateVertexBuffer(0, 4, 1, 0, POOL_MANAGED),
                                       device.CreateVertexBuffer(0, 4, 1, 0, POOL_MANAGED)};
    Matrix4 moved;
    moved.SetTranslation({5, 0, 0});

    struct Entry
    {
        int material, buffer;
        uint32_t parameter;
        float depth;
        const Matrix4* world;
    };
    // In the expected order.
    const Entry expected[] = {{3, 0, 0, 9, nullptr},       {2, 0, 0, 5, &moved},  {2, 0, 0, 6, &moved},
                              {2, 0, 0x20001, 1, nullptr}, {2, 1, 0, 0, nullptr}, {1, 0, 0, 0, nullptr},
                              {0, 0, 0, -3, nullptr},      {0, 0, 0, 2, nullptr}, {0, 0, 0, 2, &moved}};
    std::vector<Surface> surfaces(std::size(expected));
    RenderQueue queue;
    for (size_t i : {6, 1, 7, 8, 3, 5, 0, 2, 4})
    {
        surfaces[i].material = &materials[expected[i].material];
        surfaces[i].vertexBuffer = buffers[expected[i].buffer];
        // The bits in between do not belong to the light.
        queue.Add(0, {&surfaces[i], expected[i].world, expected[i].depth, expected[i].parameter | 0xFFF0});
    }
    queue.FlushSorted(0);
    ASSERT_EQ(device.log.size(), surfaces.size());
    for (size_t i = 0; i < surfaces.size(); ++i)
    {
        EXPECT_EQ(device.log[i].surface, &surfaces[i]) << i;
        EXPECT_EQ(device.log[i].place.x, expected[i].world ? 5 : 0) << i;
        EXPECT_EQ(device.log[i].word, expected[i].parameter) << i;
    }
    EXPECT_EQ(device.materials, 4);
    EXPECT_EQ(device.worlds, 4) << "only where the matrix changes";
    for (const Material& material : materials)
        EXPECT_EQ(material.drawOrderKey, 0);
}

TEST(RenderQueue, DrawsTwoPassMaterialsByLayerAndThenFarthestFirst)
{
    DrawLog device;
    Material ground, far, near;
    near.transparentLayer = far.transparentLayer = 1;
    Surface surfaces[5];
    surfaces[0].material = &ground;
    surfaces[1].material = surfaces[2].material = &far;
    surfaces[3].material = surfaces[4].material = &near;
    const float depths[] = {1, 90, 2, 80, 70};
    RenderQueue queue;
    for (int i : {3, 2, 0, 4, 1})
        queue.Add(6, {&surfaces[i], nullptr, depths[i], 0});
    queue.FlushTwoPass(6);
    const Surface* s = surfaces;
    EXPECT_EQ(Drawn(device), (std::vector{s, s, s + 2, s + 1, s + 1, s + 2, s + 4, s + 3, s + 3, s + 4}));
}

TEST(RenderQueue, TheSunsPassDrawsWithOtherMaterials)
{
    DrawLog device;
    Texture leaves, fence;
    leaves.sequenceNumber = 2;
    fence.sequenceNumber = 1;
    Material overrides[4];
    std::deque<Material> materials;
    std::deque<Surface> surfaces;
    RenderQueue queue;
    const auto add = [&](int bucket, uint32_t shader, Texture* texture, uint32_t flags = 0)
    {
        materials.emplace_back();
        materials.back().shaderIndex = shader;
        materials.back().textures[0] = texture;
        materials.back().flags = flags;
        surfaces.emplace_back().material = &materials.back();
        queue.Add(bucket, {&surfaces.back(), nullptr, 0, 0});
    };
    for (uint32_t shader : {5, 35, 2, 0, 1, 34, 3})
        add(0, shader, nullptr);
    queue.FlushWithOverrides(0, overrides);
    const int expected[] = {0, 2, 3, 1, 0, 1}; // shaders 0, 1, 2, 3, 34, 35; none for 5
    ASSERT_EQ(device.log.size(), std::size(expected));
    for (size_t i = 0; i < std::size(expected); ++i)
        EXPECT_EQ(device.log[i].material, &overrides[expected[i]]) << i;

    add(6, 39, &leaves, MATERIAL_TWO_SIDED);
    add(6, 40, &fence);
    queue.FlushWithOverridesKeepTexture(6, overrides);
    EXPECT_EQ(device.log.back().material, &overrides[0]);
    EXPECT_EQ(overrides[0].textures[0], &leaves);
    EXPECT_EQ(overrides[0].flags, MATERIAL_TWO_SIDED);
    EXPECT_EQ(overrides[1].textures[0], &fence);
    EXPECT_EQ(overrides[1].flags, 0);
}

TEST(TrackLodObject, FadesFromItsPartsIntoABillboard)
{
    const Billboard billboard;
    Surface base, near, elements;
    TrackLodObject tree;
    tree.farBillboard = &billboard;
    tree.baseSurface = &base;
    tree.nearSurface = &near;
    tree.elements = &elements;
    CameraNode camera;
    camera.lodScale = 2;

    struct Case
    {
        int level, lodClass;
        float distance; // scaled by the camera
        int nearAlpha, farAlpha;
    };
    for (const Case& c : {Case{2, 0, 120, 255, 0},
                          {2, 0, 150, 127, 128},
                          {2, 0, 181, 0, 255},
                          {2, 0, 1025, 0, 0},
                          {1, 1, 45, 127, 128},
                          {1, 1, 201, 0, 0},
                          {0, 0, 2, 0, 255},
                          {7, 1, 80, 127, 128}})
    {
        SCOPED_TRACE(testing::Message() << c.level << ", " << c.lodClass << ", " << c.distance);
        SetDetailDistances(c.level);
        tree.lodClass = c.lodClass;
        tree.matrix.SetTranslation({300, 0, c.distance / 2});
        RenderQueue queue;
        tree.Submit(camera, 0, queue);
        const auto alphaOf = [&](int bucket)
        {
            const auto entries = queue.Entries(bucket + c.lodClass);
            return entries.empty() ? 0 : static_cast<int>(entries[0].parameter >> 24);
        };
        EXPECT_EQ(queue.Entries(BUCKET_TREE_BASES).size(), c.nearAlpha ? 1 : 0);
        EXPECT_EQ(alphaOf(BUCKET_TREE_SURFACES), c.nearAlpha);
        EXPECT_EQ(alphaOf(BUCKET_TREE_ELEMENTS), c.nearAlpha);
        EXPECT_EQ(alphaOf(BUCKET_TREE_BILLBOARDS), c.farAlpha);
    }
    SetDetailDistances(2);
}
