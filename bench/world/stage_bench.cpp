#include "core/file.h"
#include "core/property_db.h"
#include "render/bare_opengl.h"
#include "render/camera_node.h"
#include "render/quad_surfaces.h"
#include "render/texture_manager.h"
#include "support/counting_device.h"
#include "support/loaded_files.h"
#include "support/mounted_archive.h"
#include "support/row.h"
#include "world/plant_renderer.h"
#include "world/race_track.h"

#include <memory>

// What a stage costs: loading it, and culling.

namespace
{
// Pine Hollow
const TrackPaths kPaths{"data/Tracks/Forest/", "data/Tracks/Forest/Forest1/",
                        "data/Tracks/Forest/Forest1/A/"};
class Loader
{
public:
    Loader()
    {
        KCORE::File::UseKFS(DataSetPath().c_str());
        PropertyDb::LoadBinaryDatabase("data/Database/Rallion2.db");
        AcquireTextureManager();
    }
    ~Loader()
    {
        ReleaseTextureManager();
        PropertyDb::Shutdown();
    }

    static void Load()
    {
        const RaceTrack track(kPaths, 0, nullptr);
        TextureManager& textures = *GetTextureManager();
        for (int i = 0; i < textures.GetCount(TEXTURES_TRACK); ++i)
            textures.LoadNextPending(TEXTURES_TRACK);
        glFinish();
        textures.ReleaseGroup(TEXTURES_TRACK);
    }

private:
    std::unique_ptr<KDX9Device> device_ = OpenBenchDevice();
};

const BenchRegistration
    load({"load-track", []
          {
              const auto loader = std::make_shared<Loader>();
              const auto files = std::make_shared<LoadedFiles>([loader] { loader->Load(); });
              return BenchRow::Sides{[loader] { loader->Load(); }, [files] { files->Read(); }};
          }});

// Grass and flowers as seen from the grid, compared with the same quads from a prepared list.
class Meadow
{
public:
    Meadow()
    {
        KCORE::File::UseKFS(DataSetPath().c_str());
        const auto read = [](const char* name) { return KCORE::File::ReadAll(kPaths.stagePath + name); };
        scene_.plantTree.Read(read("geometry/plant_vdb.gen"), "tree");
        plants_.Read(read("geometry/plant_geom.w32"), "plants", scene_.plantTree.ClusterCount());
        plants_.ReadColours(read("lighting/plantcolors_w1.w32"), "colours");
        renderer_.SetDatabase(plants_);
        camera_.world = LightBasis({-1, 0, 0});
        camera_.world.SetTranslation({-60, 7, -132});
        camera_.projection = {-0.15f, 0.15f, -0.085f, 0.085f, 0.2f, 900};
        Draw();
        quads_.resize(static_cast<size_t>(device_.primitives) * 2);
        for (SpriteVertex& vertex : quads_)
            vertex = {1, 2, 3, 0xFF00FF00, 0, 1};
    }

    void Draw() { renderer_.Draw(camera_, scene_, 0); }
    void Copy()
    {
        copy_.clear();
        for (size_t i = 0; i < quads_.size(); i += 4)
            copy_.insert(copy_.end(), {quads_[i], quads_[i + 1], quads_[i + 2], quads_[i + 3]});
        DrawQuads(device_, copy_, plants_.material);
    }

private:
    CountingDevice device_;
    TrackScene scene_;
    PlantDatabase plants_;
    PlantRenderer renderer_;
    CameraNode camera_;
    std::vector<SpriteVertex> quads_, copy_;
};

const BenchRegistration
    plants({"plants", []
            {
                const auto meadow = std::make_shared<Meadow>();
                return BenchRow::Sides{[meadow] { meadow->Draw(); }, [meadow] { meadow->Copy(); }};
            }});

// The ground and everything built on it, seen from the grid.
class Cull
{
public:
    Cull()
    {
        KCORE::File::UseKFS(DataSetPath().c_str());
        const std::string path = kPaths.stagePath + "geometry/track_bvh.gen";
        const Bytes file = KCORE::File::ReadAll(path);
        tree_.Read(file, path);
        ByteReader reader(file, path);
        reader.Take(8, "unused bytes");
        leaves_ = reader.ReadArray<Leaf>(reader.ReadCount(sizeof(Leaf), "leaves"), "leaves");
        for (size_t i = 0; i < leaves_.size(); ++i)
            tree_.Bind(i, thing_);

        Matrix4 view;
        MatrixInverseAffine(LightBasis({0, 0, -1}), view);
        view.SetTranslation({30, -4, 132}); // the inverse of the camera's position
        MatrixPostMultiply(view, BuildProjectionMatrix({-0.15f, 0.15f, -0.1f, 0.1f, 0.2f, 900}));
        frustum_ = Frustum::FromMatrix(view);
    }

    void WalkTree()
    {
        visible_.clear();
        tree_.Cull(frustum_, {}, visible_);
    }
    void WalkList()
    {
        visible_.clear();
        for (const Leaf& leaf : leaves_)
            if (uint32_t mask = FrustumPlanes::kAll; frustum_.SeesBox(leaf.centre, leaf.half, mask))
                visible_.push_back({&thing_, mask});
    }

private:
    struct Leaf
    {
        Vector3 centre, half;
        uint32_t unused[2];
    };

    TrackDecoration thing_;
    StaticTree tree_;
    std::vector<Leaf> leaves_;
    FrustumPlanes frustum_;
    std::vector<VisibleObject> visible_;
};

const BenchRegistration
    cull({"cull-track", []
          {
              const auto view = std::make_shared<Cull>();
              return BenchRow::Sides{[view] { view->WalkTree(); }, [view] { view->WalkList(); }};
          }});
} // namespace
