// What is seen of a stage.
#include "art/sky.h"
#include "art/stage_light.h"
#include "builder/data_set.h"
#include "shapes/props.h"
#include "shapes/shade.h"
#include "shapes/stage.h"
#include "writers/track_geometry_writer.h"

#include <map>

namespace
{
// Ground takes its light from the stage's map.
struct GroundVertex
{
    Vector3 position;
    Vector2 onMap, texture;
};

// Upright things have theirs in the colour.
struct UprightVertex
{
    Vector3 position;
    uint32_t light;
    Vector2 texture;
};

class Geometry
{
public:
    explicit Geometry(const std::vector<Patch>& patches) : shade_(patches)
    {
        for (const Patch& patch : patches)
            Add(patch);
    }

    void Add(const std::vector<Stage::Mark>& marks)
    {
        for (const auto& [name, place] : marks)
        {
            Matrix4 frame;
            frame.SetRow(0, place.right);
            frame.SetRow(1, place.up);
            frame.SetRow(2, place.forward);
            frame.SetTranslation(place.place);
            source_.dummies.push_back({name, frame, TrackGeometrySource::kAllVariants});
        }
    }

    TrackGeometrySource& Source() { return source_; }
    TrackGeometryFiles Write() const { return WriteTrackGeometry(source_); }

private:
    void Add(const Patch& patch)
    {
        const uint32_t material = MaterialOf(patch.ground);
        const bool glows = LookOf(patch.ground).glows;
        source_.decorations.push_back(static_cast<uint32_t>(source_.surfaces.size()));
        source_.surfaces.push_back(
            LookOf(patch.ground).isUpright
                ? Surface<UprightVertex>(
                      patch, material, ModelVertex::PositionColourTexture,
                      [this, glows](const Corner& corner)
                      {
                          const Colour light = glows ? Colour{1, 1, 1} : LightOn(corner);
                          return UprightVertex{corner.position, ToArgb(light), corner.texture};
                      })
                : Surface<GroundVertex>(
                      patch, material, ModelVertex::PositionTwoTextures,
                      [](const Corner& corner) {
                          return GroundVertex{corner.position, OnStageMap(corner.position), corner.texture};
                      }));
    }

    Colour LightOn(const Corner& corner) const
    {
        // Far enough away that a tree's own branches, and the boards' neighbours, are no shade.
        constexpr float kAway = 0.5f;
        const bool isShaded =
            shade_.IsHidden(corner.position + corner.normal * kAway, Normalized(sky::kTowardsSun));
        return stage_light::On(corner.normal, 1, isShaded ? 0.0f : 1.0f);
    }

    // Equal corners become one vertex.
    template <typename Vertex, typename MakeVertex>
    static ModelSource::Surface Surface(const Patch& patch, uint32_t material, ModelVertex format,
                                        MakeVertex makeVertex)
    {
        std::vector<Vertex> vertices;
        std::map<std::string, uint16_t> known;
        std::vector<uint16_t> triangles;
        for (const uint16_t i : patch.triangles)
        {
            const Vertex vertex = makeVertex(patch.corners[i]);
            const std::string bytes(reinterpret_cast<const char*>(&vertex), sizeof vertex);
            const auto [place, isNew] = known.emplace(bytes, static_cast<uint16_t>(vertices.size()));
            if (isNew)
                vertices.push_back(vertex);
            triangles.push_back(place->second);
        }
        return ModelSource::Triangles(material, format, vertices, triangles);
    }

    uint32_t MaterialOf(Ground ground)
    {
        const auto [known, isNew] = materials_.emplace(ground, source_.materials.size());
        if (!isNew)
            return known->second;
        const GroundLook& look = LookOf(ground);
        ModelSource::Material material;
        material.name = look.picture.substr(0, look.picture.find('.'));
        material.isLightMapped = !look.isUpright;
        material.shader = look.isUpright ? 0 : 1;
        material.textures[look.isUpright ? 0 : 1] = look.picture;
        if (look.isCutOut)
        {
            constexpr uint32_t kHardEdges = 0x4000;
            material.blendMode = 1;
            material.flags = kHardEdges;
        }
        source_.materials.push_back(material);
        return known->second;
    }

    Shade shade_;
    TrackGeometrySource source_;
    std::map<Ground, uint32_t> materials_;
};
} // namespace

void MakeFiles(DataSet& files)
{
    for (const Stage& stage : Stages())
    {
        Geometry geometry(stage.shape());
        geometry.Add(stage.marks);
        AddProps(geometry.Source(), stage);
        TrackGeometryFiles made = geometry.Write();
        files.Add(stage.folder + "geometry/track_geom.w32", std::move(made.geometry));
        files.Add(stage.folder + "geometry/track_bvh.gen", std::move(made.tree));
    }
}
