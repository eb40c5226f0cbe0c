/*
 * Times the scene code on the CPU in two rows: the render queue against a plain sort of the same
 * entries, and a frame with four views against a frame with one. `Surfaces` supplies materials,
 * buffers and surfaces to both. `Bucket` holds prepared queue entries, while `World` builds a
 * track full of objects and cars and runs a frame from the matrix updates to the rendering.
 * Entries, nodes and surfaces point at each other's storage, so the vectors keep their size after
 * construction and both structures stay where `make_shared` put them.
 */
#include "core/property_db.h"
#include "race/race_session.h"
#include "race/scene_renderer.h"
#include "render/camera_node.h"
#include "render/mesh_node.h"
#include "render/track_objects.h"
#include "support/counting_device.h"
#include "support/fixed_things.h"
#include "support/row.h"
#include "world/track.h"
#include "writers/database_source.h"

#include <algorithm>
#include <memory>
#include <random>
#include <tuple>

// The CPU's work for a frame, with a device that only counts.

namespace
{
// Forty materials, and surfaces from sixty buffers.
struct Surfaces
{
    explicit Surfaces(CountingDevice& device, int count) : materials(40), surfaces(count)
    {
        // Forty materials share eight shaders, five to each, so sorting by shader alone leaves
        // several materials together.
        for (size_t i = 0; i < materials.size(); ++i)
            materials[i].shader = device.GetShader(static_cast<int>(i % 8));
        for (int i = 0; i < 60; ++i)
            buffers.push_back(device.CreateVertexBuffer(0, 32, 1, 0, POOL_MANAGED));
        for (size_t i = 0; i < surfaces.size(); ++i)
        {
            // 7 has no factor in common with 40, nor 13 with 60, so all materials and buffers get
            // used while neighbours differ: surfaces 0, 1 and 2 take materials 0, 7 and 14 and
            // buffers 0, 13 and 26.
            surfaces[i].material = &materials[i * 7 % materials.size()];
            surfaces[i].vertexBuffer = buffers[i * 13 % buffers.size()];
            surfaces[i].primitiveCount = 100;
        }
    }

    // The surfaces hold pointers into this vector, so it must not be resized after the
    // constructor.
    std::vector<Material> materials;
    std::vector<VertexBufferRef> buffers;
    std::vector<Surface> surfaces;
};

struct Bucket
{
    static constexpr int kSets = 64, kCount = 1000;

    Bucket() : scene(device, kCount)
    {
        // The fixed seed gives the same entries in every run, which keeps results comparable.
        std::mt19937 random(1);
        // Surfaces are drawn at random and may repeat within a set. The depth lies between 0 and
        // 999.99, and the last value holds a number from 0 to 7 above bit 16 with the lowest bit
        // set: 3 gives 0x30001.
        for (std::vector<RenderQueueEntry>& set : sets)
            for (int i = 0; i < kCount; ++i)
                set.push_back({&scene.surfaces[random() % kCount], &world,
                               static_cast<float>(random() % 100000) * 0.01f,
                               static_cast<uint32_t>(random() % 8) << 16 | 1});
    }
    // Both sides advance the same counter, and after 64 calls the sets come round again.
    const std::vector<RenderQueueEntry>& Next() { return sets[next++ % kSets]; }

    // Declared before `scene`, whose constructor already creates its buffers with it.
    CountingDevice device;
    Surfaces scene;
    Matrix4 world;
    std::vector<RenderQueueEntry> sets[kSets]; // the branch predictor would learn a single set by heart
    int next = 0;
    RenderQueue queue;
    std::vector<RenderQueueEntry> sorted;
};

const BenchRegistration queue({"queue-1000", []
                               {
                                   auto bucket = std::make_shared<Bucket>();
                                   return BenchRow::Sides{
                                       [bucket]
                                       {
                                           for (const RenderQueueEntry& entry : bucket->Next())
                                               bucket->queue.Add(0, entry);
                                           bucket->queue.FlushSorted(0);
                                       },
                                       [bucket]
                                       {
                                           // Only the sorting: by shader, material, buffer, light and depth.
                                           bucket->sorted = bucket->Next();
                                           // Tuples compare from left to right, so depth decides
                                           // only between entries that agree in all the rest.
                                           // Materials are ordered by address, which is enough to
                                           // group them.
                                           const auto keys = [](const RenderQueueEntry& entry)
                                           {
                                               const Surface& surface = *entry.surface;
                                               return std::tuple(surface.material->shader->priority,
                                                                 surface.material,
                                                                 surface.vertexBuffer->serialNumber,
                                                                 entry.parameter, entry.depth);
                                           };
                                           std::stable_sort(bucket->sorted.begin(), bucket->sorted.end(),
                                                            [&](const auto& a, const auto& b)
                                                            { return keys(a) < keys(b); });
                                       }};
                               }});

// Eight cars of 60 nodes among 2,000 objects, seen from the middle of the track.
class World
{
public:
    // One mesh for each surface. The objects take surfaces 0 to 1,999 and the car parts 2,000 to
    // 2,479, so 2,500 are enough; raising either number means raising this one.
    World() : surfaces_(device_, 2500), meshes_(surfaces_.surfaces.size()), things_(2000), parts_(8 * 60)
    {
        DatabaseSource tables;
        tables.Read("bench", "Data.Effect.ExplosionBloom {}");
        PropertyDb::LoadBinaryDatabase(WritePropertyDb(tables.Finish()), "bench");

        std::mt19937 random(1);
        std::uniform_real_distribution<float> place(-200, 200);
        // Runs on through both loops, so no surface is shared between an object and a car part.
        size_t mesh = 0;
        FixedThings fixed;
        for (TrackDecoration& thing : things_)
        {
            thing.surface = &surfaces_.surfaces[mesh++];
            thing.centre = {place(random), 0, place(random)};
            thing.halfSize = {2, 2, 2};
            fixed.Add(thing, thing.centre, thing.halfSize);
        }
        fixed.StandIn(track_.scene);
        for (size_t i = 0; i < parts_.size(); ++i, ++mesh)
        {
            MeshNode& part = parts_[i];
            meshes_[mesh].surfaces = {&surfaces_.surfaces[mesh]};
            part.lods = {{{&meshes_[mesh], 0}}, 1};
            part.bounds.radius = 1;
            // The first of each 60 nodes is the car itself, and the others hang from it: node 130
            // is attached to node 120. The cars stand one unit apart, from x = -4 for node 0 to x
            // = 3 for node 420.
            if (i % 60 == 0)
                part.local.SetTranslation({static_cast<float>(i) / 60 - 4, 0, 10});
            else
                part.AttachTo(parts_[i / 60 * 60]);
            track_.scene.Insert(part);
        }
        for (size_t i = 0; i < std::size(cameras_); ++i)
            cameras_[i].farDistance = 300;
    }
    // The database was loaded through a static call and is not a member, so it has to be shut down
    // by hand.
    ~World() { PropertyDb::Shutdown(); }

    void Draw(int views)
    {
        // `views` must be 1 to 4. Each number of views has its own renderer, made on the first
        // call and kept, so later frames do not pay for creating it.
        std::unique_ptr<SceneRenderer>& renderer = renderers_[views - 1];
        if (!renderer)
        {
            renderer = std::make_unique<SceneRenderer>();
            renderer->CreateViews(views);
            renderer->CopyEnvironment(track_);
        }
        race_.SetViewportLayout(views, device_.screenWidth, device_.screenHeight);
        // Visits just the eight cars, nodes 0, 60 and so on up to 420; their parts are attached to
        // them.
        for (size_t i = 0; i < parts_.size(); i += 60)
            parts_[i].UpdateWorldMatrices();
        track_.scene.FlushPendingUpdates();
        // The distance from the first view is the view's index, which picks its camera.
        for (RaceView& view : race_.Views())
            view.camera = &cameras_[&view - race_.Views().data()];
        renderer->RenderViews(race_.Views());
    }

private:
    // The order of the members matters: `race_` is built with `status_`, `surfaces_` with
    // `device_`, and `meshes_` takes its size from `surfaces_`.
    CountingDevice device_;
    RaceStatus status_;
    RaceSession race_{{}, status_};
    Track track_;
    Surfaces surfaces_;
    std::vector<Mesh> meshes_;
    std::vector<TrackDecoration> things_;
    std::vector<MeshNode> parts_;
    CameraNode cameras_[4];
    std::unique_ptr<SceneRenderer> renderers_[4];
};

// Both sides share one `World`, so the ratio shows what three more views cost for the same scene.
const BenchRegistration
    views({"view-4", []
           {
               auto world = std::make_shared<World>();
               return BenchRow::Sides{[world] { world->Draw(4); }, [world] { world->Draw(1); }};
           }});
} // namespace
