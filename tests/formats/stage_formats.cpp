#include "formats/format.h"

#include "render/camera_node.h"
#include "render/image.h"
#include "support/counting_device.h"
#include "world/effect_map.h"
#include "world/ground_light.h"
#include "world/plant_renderer.h"
#include "world/reset_map.h"
#include "world/track_geometry.h"
#include "world/track_scene.h"
#include "writers/plant_writer.h"
#include "writers/track_geometry_writer.h"
#include "writers/visibility_writer.h"

#include <fstream>

namespace
{
// A stage with one of everything.
TrackGeometrySource SmallStage()
{
    struct Vertex
    {
        Vector3 position;
        uint32_t colour;
        Vector2 texture;
    };
    const std::vector<Vertex> corners = {{{}, 0, {}}, {{0, 1, 0}, 1, {}}, {{1, 0, 0}, 0xFFFFFFFF, {}}};
    TrackGeometrySource source;
    source.materials = {{.name = "ground"}, {.name = "leaves", .blendMode = 1}};
    source.surfaces.assign(2,
                           ModelSource::Triangles(0, ModelVertex::PositionColourTexture, corners, {0, 1, 2}));
    const TrackGeometrySource::Billboard leaf{{0, 1, 0}, 1, 1, {0, 0, 8, 8}};
    source.surfaces.push_back(ModelSource::Triangles(1, ModelVertex::Billboard, std::vector{leaf, leaf}, {}));
    source.decorations = {0};
    source.leafColours = {0, 0xFFFFFFFF};
    source.trees = {{.nearSurface = 1, .leaves = 2, .fromAfar = leaf, .material = 1, .box = {{}, {1, 1, 1}}}};
    source.models = {{1}, {0, 1}};
    source.dummies = {{"wiredummy_1", {}, TrackGeometrySource::kAllVariants}};
    source.states = {{{0, 1}, {{}, {1, 1, 1}}}, {{1}, {{0, 0.5f, 0}, {1, 0.5f, 1}}}};
    source.kinds = {{0, 1}, {1}};
    source.things = {{"cone1", "Cone", {}, 0, 0}, {"cone2", "Cone", {}, 1, {}}};
    source.groupCount = 1;
    return source;
}

void LookAround(const TrackScene& scene)
{
    std::vector<VisibleObject> visible;
    scene.CullForView(visible, CameraNode(), 1000);
}

const FormatRegistration geometry({
    "stage geometry",
    [] { return WriteTrackGeometry(SmallStage()).geometry; },
    [](ByteView bytes)
    {
        CountingDevice device;
        Material material;
        TrackScene scene;
        scene.staticTree.Read(WriteTrackGeometry(SmallStage()).tree, "tree");
        TrackGeometry stage;
        TrackGeometry::Source source;
        source.makeMaterial = [&](const MaterialDescription&) { return &material; };
        source.colours = {0xFF808080, 0xFF404040};
        stage.Read(bytes, "damaged.w32", source, scene.staticTree);
        LookAround(scene);
        // Drawing a tree reads all of its leaves.
        for (const TrackLodObject& tree : stage.trees)
            for (int i = 0; tree.elements && i < tree.elements->primitiveCount; ++i)
                static_cast<void>(static_cast<const Billboard*>(tree.elements->vertexData)[i].halfWidth +
                                  static_cast<float>(tree.elementColours[i]));
    },
});

const FormatRegistration tree({
    "static tree",
    []
    {
        std::vector<LeafBox> boxes;
        for (int i = 0; i < 40; ++i)
            boxes.push_back({{static_cast<float>(i), 0, 0}, {1, 1, 1}});
        return WriteStaticTree(boxes).bytes;
    },
    [](ByteView bytes)
    {
        TrackScene scene;
        scene.staticTree.Read(bytes, "damaged.gen");
        LookAround(scene);
    },
});

const FormatRegistration visibility({
    "visibility set",
    []
    {
        VisibilitySource source{.minimum = {-10, -10, -10}, .maximum = {10, 10, 10}};
        source.planes = {{{1, 0, 0}, 0, -1, 1}, {{0, 0, 1}, 2, -2, -3}};
        for (int cell = 0; cell < 3; ++cell)
            source.cells.emplace_back(20, cell != 1);
        source.clusters = {0, 19, -1, 5};
        return WriteVisibility(source);
    },
    [](ByteView bytes)
    {
        VisibilitySet set;
        set.Read(bytes, "damaged.gen");
        for (const float x : {-5.0f, 5.0f})
            for (const float z : {-5.0f, 5.0f})
                for (uint32_t object = 0; object < 5; ++object)
                    static_cast<void>(set.From({x, 0, z}).IsVisible(object));
    },
});

PlantFiles SmallMeadow()
{
    PlantSource source{.smallest = {{{1, 1}, {1, 1}, {1, 1}, {1, 1}}}, .largest = source.smallest};
    for (int i = 0; i < 30; ++i)
        source.plants.push_back({static_cast<float>(i % 6 * 4), static_cast<float>(i / 6 * 4)});
    source.groundAt = [](float x, float) { return x; };
    return WritePlants(source);
}

void LookAtPlants(PlantDatabase& plants, const TrackScene& scene)
{
    CountingDevice device;
    PlantRenderer renderer;
    renderer.SetDatabase(plants);
    CameraNode camera;
    camera.world.SetTranslation({10, 10, -10});
    renderer.Draw(camera, scene, 0);
}

const FormatRegistration plantTree({
    "plant tree",
    [] { return SmallMeadow().tree; },
    [](ByteView bytes)
    {
        TrackScene scene;
        scene.plantTree.Read(bytes, "damaged.gen");
        std::vector<PlantTree::VisibleCluster> visible;
        scene.CullPlants(visible, CameraNode(), 80);
    },
});

const FormatRegistration plants({
    "plants",
    [] { return SmallMeadow().geometry; },
    [](ByteView bytes)
    {
        TrackScene scene;
        scene.plantTree.Read(SmallMeadow().tree, "tree");
        PlantDatabase database;
        database.Read(bytes, "damaged.w32", scene.plantTree.ClusterCount());
        LookAtPlants(database, scene);
    },
});

const FormatRegistration plantColours({
    "plants' colours",
    [] { return SmallMeadow().colours; },
    [](ByteView bytes)
    {
        TrackScene scene;
        const PlantFiles files = SmallMeadow();
        scene.plantTree.Read(files.tree, "tree");
        PlantDatabase database;
        database.Read(files.geometry, "plants", scene.plantTree.ClusterCount());
        database.ReadColours(bytes, "damaged.w32");
        LookAtPlants(database, scene);
    },
});

const FormatRegistration groundLight({
    "ground light map",
    [] { return Bytes(16 * 16, std::byte{0x5F}); },
    [](ByteView bytes)
    {
        const Image map = ReadGroundLightMap(FileWith(bytes));
        static_cast<void>(map.Row(map.height - 1)[map.width - 1]);
    },
});

const FormatRegistration resetMap({
    "reset map",
    []
    {
        std::ofstream("resetmap.ked") << "ResetMapTopLeft = { -9, 9 } ResetMapBottomRight = { 9, -9 }";
        return Bytes(256 * 256 / 2, std::byte{0x21});
    },
    [](ByteView bytes)
    {
        FileWith(bytes, "resetmap.4b");
        ResetMap map;
        map.Load(".");
        for (const float x : {-8.99f, 0.0f, 8.99f})
            static_cast<void>(map.Lookup({x, 0, -x}));
    },
});

const FormatRegistration effectMap({
    "effect map",
    [] { return Bytes(256 * 256 / 2, std::byte{0x21}); },
    [](ByteView bytes)
    {
        FileWith(bytes, "effectmap.4b");
        EffectMap().Load(".");
    },
});
} // namespace
