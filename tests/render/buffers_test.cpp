#include "render/texture.h"
#include "support/drawing.h"

#include <gtest/gtest.h>

// Without a device, the data is in plain memory and offsets work the same.
TEST(Buffers, AppendAndWrap)
{
    VertexBuffer buffer(0, 16, 10, USAGE_DYNAMIC, POOL_DEFAULT);
    std::byte* const front = buffer.AppendLock(80);
    EXPECT_EQ(buffer.elementNumber, 0);
    EXPECT_TRUE(buffer.Unlock());
    EXPECT_EQ(buffer.AppendLock(48), front + 80);
    EXPECT_EQ(buffer.elementNumber, 5);
    buffer.Unlock();
    EXPECT_EQ(buffer.bytesLeft, 32);
    EXPECT_EQ(buffer.AppendLock(48), front);
    EXPECT_EQ(buffer.elementNumber, 0);
    buffer.Unlock();
    EXPECT_EQ(buffer.AppendLock(161), nullptr);
}

TEST(Buffers, ChangeTheirStrideAtTheNextWholeVertex)
{
    VertexBuffer buffer(0, 25, 8, USAGE_DYNAMIC, POOL_DEFAULT);
    buffer.AppendLock(100);
    buffer.Unlock();
    buffer.SetStride(48);
    EXPECT_EQ(buffer.position, 144);
    EXPECT_EQ(buffer.elementNumber, 3);
    EXPECT_EQ(buffer.elementsLeft, 1);
    buffer.AppendLock(48);
    buffer.Unlock();
    buffer.SetStride(150); // the next whole vertex would start at byte 300 of 200
    EXPECT_EQ(buffer.bytesLeft, 0);
    EXPECT_EQ(buffer.elementsLeft, 0);
    buffer.AppendLock(150);
    EXPECT_EQ(buffer.elementNumber, 0);
}

TEST(Buffers, ComeBackAfterAReset)
{
    TestDevice device;
    device.LoadShaders();
    const VertexBufferRef managed = device->CreateVertexBuffer(0, 24, 4, 0, POOL_MANAGED);
    const VertexBufferRef lost = device->CreateVertexBuffer(0, 24, 4, 0, POOL_DEFAULT);
    for (const VertexBufferRef& buffer : {managed, lost})
    {
        ASSERT_TRUE(buffer->LockRange(0, 0));
        buffer->Unlock();
    }
    const TextureRef target = device->CreateRenderTarget(nullptr, 8, 8, 1, FORMAT_X8R8G8B8);
    const int bytes = device->GetBufferBytes();
    device->Reset();
    EXPECT_EQ(device->GetBufferBytes(), bytes);
    EXPECT_FALSE(managed->contentsLost);
    EXPECT_TRUE(lost->contentsLost);

    Material material;
    material.shader = device->GetShader(16);
    Fill(*device, material, 0xFFABCDEF);
    EXPECT_EQ(device.Pixel(1, 1), 0xFFABCDEF);

    // The render target exists again, and is black until its owner draws into it.
    material.shader = nullptr;
    material.textures[0] = target.get();
    Fill(*device, material, 0xFFFFFFFF, 0.4f);
    EXPECT_EQ(device.Pixel(1, 1), 0xFF000000);
}

// Vertices that a surface keeps in memory are uploaded when they change.
TEST(Buffers, TakeASurfacesChangedVertices)
{
    TestDevice device;
    device.LoadShaders();
    constexpr uint32_t red = 0xFFFF0000;
    SpriteVertex corners[4] = {{-1, 1, 0.5f, red, 0, 0},
                               {1, 1, 0.5f, red, 0, 0},
                               {1, -1, 0.5f, red, 0, 0},
                               {-1, -1, 0.5f, red, 0, 0}};
    Surface surface;
    surface.stride = sizeof(SpriteVertex);
    surface.vertexBuffer = device->CreateVertexBuffer(0, surface.stride, 8, 0, POOL_MANAGED);
    surface.indexBuffer = device->GetQuadIndexBuffer();
    surface.baseVertex = 4;
    surface.vertexCount = 4;
    surface.primitiveCount = 2;
    surface.indexCount = 6;
    surface.vertexData = corners;
    surface.flags = Surface::kVerticesChanged;
    Material material;
    material.shader = device->GetShader(16);
    const auto look = [&]
    {
        device->Clear(0, 1, CLEAR_COLOUR | CLEAR_DEPTH);
        device->SetProjection({-1, 1, -1, 1, 0, 1, true});
        device->BeginMaterial(&material);
        device->BeginPass(0);
        device->DrawSurface(&surface, 0);
        device->EndMaterial();
        return device.Pixel(32, 32);
    };
    EXPECT_EQ(look(), red);
    for (SpriteVertex& corner : corners)
        corner.colour = 0xFF00FF00;
    EXPECT_EQ(look(), red);
    surface.flags = Surface::kVerticesChanged;
    EXPECT_EQ(look(), 0xFF00FF00);
}
