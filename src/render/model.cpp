#include "render/model.h"

#include "core/file.h"
#include "render/geometry_reader.h"

namespace
{
constexpr uint32_t kMaxLevels = std::size(decltype(LodTable::levels){});
constexpr float kLevelDistance = 10.0f; // m between levels of detail

void ReadNodes(GeometryReader& reader, std::deque<MeshNode>& nodes, const std::vector<Mesh>& meshes)
{
    ByteReader& file = reader.File();
    for (size_t left = file.ReadCount(82, "nodes"); left > 0; --left)
    {
        MeshNode& node = nodes.emplace_back();
        reader.Skip(4);
        node.name = file.ReadText("a node's name");
        file.ReadText("a node's second name");
        reader.Skip(8);
        node.local = node.world = file.Read<Matrix4>("a node's matrix");
        const uint32_t levels = reader.Number("levels of detail");
        if (levels > kMaxLevels)
            file.Refuse("expected at most %u levels of detail, found %u", kMaxLevels, levels);
        for (uint32_t i = 0; i < levels; ++i)
            node.lods.levels[i] = {&meshes[reader.Index(meshes.size(), "mesh")], kLevelDistance * i};
        node.lods.count = levels;
        if (levels > 0)
            node.bounds = node.lods.levels[0].mesh->bounds;
    }
}
} // namespace

void MaterialDescription::CopyTo(Material& material) const
{
    material.name = name;
    material.flags = flags;
    material.blendMode = blendMode;
    material.colour1 = colour1;
    material.colour2 = colour2;
    material.colour3 = colour3;
    material.colour4 = colour4;
    material.power = power;
    material.UseShader(shaderIndex);
}

Model::Model(const std::string& path, const MaterialCallback& makeMaterial)
    : Model(KCORE::File::ReadAll(path), path, makeMaterial)
{
}

Model::Model(ByteView bytes, const std::string& path, const MaterialCallback& makeMaterial)
{
    GeometryReader reader(bytes, path);
    reader.ReadMaterials(makeMaterial);
    reader.ReadStreams(blocks_);
    reader.ReadSurfaces(surfaces);
    reader.ReadMeshes(meshes, surfaces);
    ReadNodes(reader, nodes, meshes);
    reader.ReadDummies(dummies);
}
