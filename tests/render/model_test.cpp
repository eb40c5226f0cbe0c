#include "render/model.h"
#include "support/counting_device.h"
#include "support/fatal.h"
#include "writers/byte_writer.h"
#include "writers/model_writer.h"

#include <array>

namespace
{
class ModelFile : public testing::Test
{
protected:
    Model Read(ByteView bytes)
    {
        return {bytes, "car.kgm",
                [this](const MaterialDescription& description)
                {
                    description.CopyTo(materials_.emplace_back());
                    return &materials_.back();
                }};
    }

    CountingDevice device_;
    std::deque<Material> materials_;
};

struct Vertex
{
    Vector3 position, normal;
    Vector2 texture;
};

std::vector<Vertex> Triangle(float size)
{
    return {{{0, 0, 0}, {0, 0, -1}, {}}, {{0, size, 0}, {0, 0, -1}, {}}, {{size, 0, 0}, {0, 0, -1}, {}}};
}

// One of everything, value for value as in the file, so that a test can break any of them.
struct SmallFile
{
    uint32_t version = 0x20000;
    uint32_t streamKind = 1, stride = 12, vertices = 4;
    std::array<uint16_t, 6> indices{0, 0, 0, 1, 2, 3};
    uint32_t material = 0, vertexCount = 3, primitives = 1, primitiveType = 4, indexCount = 3;
    uint32_t vertexStream = 0, vertexOffset = 12, indexStream = 1, indexOffset = 6;
    uint32_t surface = 0, levels = 1, mesh = 0;

    Bytes Write() const
    {
        ByteWriter file;
        const auto write = [&](const auto&... values) { (file.Write(values), ...); };
        write(version);
        write(1u, 0u, 'm', '\0', 1u, MATERIAL_TWO_SIDED + 0u, 0u, 5u, std::array<uint32_t, 8>{});
        write(Vector4{.w = 1}, Vector4{.w = 2}, Vector4{.w = 3}, Vector4{.w = 4}, 0.5f);
        write(std::array{'a', '\0', '\0', '\0'});
        write(2u, streamKind, 0u, vertices, stride, 2u);
        file.WriteBytes(Bytes(vertices * stride));
        write(2u, 0u, 6u, indices);
        write(1u, 0u, material, vertexCount, 2u, primitives, primitiveType, indexCount);
        if (version < 0x20000)
            file.WriteBytes(Bytes(24));
        write(2u, vertexStream, vertexOffset, indexStream, indexOffset);
        write(1u, 0u, 0u, '\0', Vector3{1, 1, 1}, Vector3{2, 3, 6}, 0u, 1u, surface);
        write(1u, 0u, 'n', '\0', '\0', 0u, 0u, Matrix4(), levels, mesh);
        write(0u);
        return file.Take();
    }
};
} // namespace

TEST_F(ModelFile, ReadsBackWhatTheWriterWrote)
{
    ModelSource source;
    source.materials = {{.name = "paint"}, {.name = "glass", .blendMode = 1, .shader = 6}};
    const auto add = [&](uint32_t material, float size, bool staysInMemory)
    {
        source.surfaces.push_back(
            ModelSource::Triangles(material, ModelVertex::PositionNormalTexture, Triangle(size), {0, 1, 2}));
        source.surfaces.back().staysInMemory = staysInMemory;
    };
    add(0, 1, false);
    add(1, 2, false);
    add(0, 4, true);
    Matrix4 place;
    place.SetTranslation({1, 2, 3});
    source.nodes = {{"body", place, {{0, 1}, {2}}}};
    source.dummies = {{"placeholder_tire_fl", place}};

    const Model model = Read(WriteModel(source));

    ASSERT_EQ(model.nodes.size(), 1u);
    const MeshNode& body = model.nodes[0];
    EXPECT_EQ(body.name, "body");
    EXPECT_EQ(body.world.Translation(), (Vector3{1, 2, 3}));
    EXPECT_EQ(body.lods.count, 2);
    EXPECT_EQ(body.lods.levels[1].switchDistance, 10.0f);
    EXPECT_EQ(body.bounds.maximum, (Vector3{2, 2, 0}));
    EXPECT_EQ(model.dummies[0].name, "placeholder_tire_fl");
    EXPECT_EQ(model.dummies[0].local.Translation(), (Vector3{1, 2, 3}));

    const Surface &paint = model.surfaces[0], &glass = model.surfaces[1], &soft = model.surfaces[2];
    EXPECT_EQ(paint.material->name, "paint");
    EXPECT_EQ(glass.flags, 0xC00u | Surface::kBlended | device_.TLayer(6));
    EXPECT_EQ(glass.vertexBuffer, paint.vertexBuffer);
    EXPECT_EQ(std::pair(glass.minimumIndex, glass.startIndex), std::pair(3, 3));
    EXPECT_EQ(static_cast<const Vertex*>(soft.vertexData)[1].position.y, 4.0f);
    EXPECT_FALSE(paint.vertexData);
}

TEST_F(ModelFile, IsReadNumberByNumber)
{
    for (const uint32_t version : {0x1FFFFu, 0x20000u})
    {
        const Model model = Read(SmallFile{.version = version}.Write());
        const Material& material = *model.surfaces[0].material;
        EXPECT_EQ(material.colour4.w, 1);
        EXPECT_EQ(material.colour1.w, 2);
        EXPECT_EQ(material.colour3.w, 3);
        EXPECT_EQ(material.colour2.w, 4);
        EXPECT_EQ(material.power, 0.5f);
        EXPECT_EQ(material.shaderIndex, 5u);
        EXPECT_EQ(model.surfaces[0].minimumIndex, 1);
        EXPECT_EQ(model.surfaces[0].startIndex, 3);
        EXPECT_EQ(model.nodes[0].bounds.minimum, (Vector3{-1, -2, -5}));
        EXPECT_EQ(model.nodes[0].bounds.radius, 7.0f);
    }
}

TEST_F(ModelFile, IsRefusedByNameWhenANumberIsWrong)
{
    struct Case
    {
        SmallFile file;
        const char* message;
    };
    const Case cases[] = {
        {{.streamKind = 4}, "Invalid stream in file<car.kgm>"},
        {{.stride = 0}, "Cannot create vertex buffers: car.kgm"},
        {{.indices = {0, 0, 0, 1, 2, 4}}, "index 4 in a buffer of 4 vertices"},
        {{.material = 1}, "material 1 of 1"},
        {{.vertexCount = 4}, "expected 4 vertices from 1 on, found a buffer of 4"},
        {{.vertexCount = 0x10003}, "a surface's vertices: expected at most 65535, found 65539"},
        {{.primitives = 2}, "expected 6 indices from 3 on, found a buffer of 6"},
        {{.primitiveType = 7}, "expected a primitive type from 1 to 6, found 7"},
        {{.indexCount = 4}, "expected 4 indices from 3 on, found a buffer of 6"},
        {{.vertexStream = 2}, "stream 2 of 2"},
        {{.vertexStream = 1}, "expected a surface to have a vertex buffer"},
        {{.vertexOffset = 49}, "offset 49 in a stream of 48 bytes"},
        {{.surface = 1}, "surface 1 of 1"},
        {{.levels = 4}, "expected at most 3 levels of detail, found 4"},
        {{.mesh = 1}, "mesh 1 of 1"},
    };
    for (const Case& wrong : cases)
    {
        EXPECT_FATAL(Read(wrong.file.Write()), wrong.message);
        EXPECT_FATAL(Read(wrong.file.Write()), "car.kgm");
    }
}
