// What is seen of a stage.
#include "art/stage_light.h"
#include "builder/data_set.h"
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
    void Add(const Patch& patch)
    {
        const uint32_t material = MaterialOf(patch.ground);
        source_.decorations.push_back(static_cast<uint32_t>(source_.surfaces.size()));
        source_.surfaces.push_back(
            LookOf(patch.ground).isUpright
                ? Surface<UprightVertex>(
                      patch, material, ModelVertex::PositionColourTexture,
                      [](const Corner& corner)
                      {
                          const Colour light = stage_light::On(corner.normal, 1, 1);
                          return UprightVertex{corner.position, ToArgb(light), corner.texture};
                      })
                : Surface<GroundVertex>(
                      patch, material, ModelVertex::PositionTwoTextures,
                      [](const Corner& corner) {
                          return GroundVertex{corner.position, OnStageMap(corner.position), corner.texture};
                      }));
    }

    TrackGeometryFiles Write() const { return WriteTrackGeometry(source_); }

private:
    template <typename Vertex, typename MakeVertex>
    static ModelSource::Surface Surface(const Patch& patch, uint32_t material, ModelVertex format,
                                        MakeVertex makeVertex)
    {
        std::vector<Vertex> vertices;
        for (const Corner& corner : patch.corners)
            vertices.push_back(makeVertex(corner));
        return ModelSource::Triangles(material, format, vertices, patch.triangles);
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
        source_.materials.push_back(material);
        return known->second;
    }

    TrackGeometrySource source_;
    std::map<Ground, uint32_t> materials_;
};
} // namespace

void MakeFiles(DataSet& files)
{
    for (const Stage& stage : Stages())
    {
        Geometry geometry;
        for (const Patch& patch : stage.shape())
            geometry.Add(patch);
        TrackGeometryFiles made = geometry.Write();
        files.Add(stage.folder + "geometry/track_geom.w32", std::move(made.geometry));
        files.Add(stage.folder + "geometry/track_bvh.gen", std::move(made.tree));
    }
}
