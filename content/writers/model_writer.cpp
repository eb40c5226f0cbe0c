#include "writers/model_writer.h"

#include "writers/geometry_writer.h"

Bytes WriteModel(const ModelSource& source)
{
    constexpr uint32_t kVersion = 0x20000;
    GeometryWriter file(source.materials, source.surfaces);
    file.Write(kVersion);
    file.WriteMaterials();
    file.WriteStreams();
    file.WriteSurfaces();

    // One mesh for each level of detail of each node.
    uint32_t meshes = 0;
    for (const ModelSource::Node& node : source.nodes)
        meshes += static_cast<uint32_t>(node.levels.size());
    file.Write(meshes);
    for (const ModelSource::Node& node : source.nodes)
        for (const std::vector<uint32_t>& surfaces : node.levels)
            file.WriteMesh(node.name, surfaces);

    uint32_t mesh = 0;
    file.WriteCount(source.nodes);
    for (const ModelSource::Node& node : source.nodes)
    {
        file.Gap(4);
        file.WriteText(node.name);
        file.WriteText("");
        file.Gap(8);
        file.Write(node.place);
        file.WriteCount(node.levels);
        for (size_t i = 0; i < node.levels.size(); ++i)
            file.Write(mesh++);
    }
    file.WriteDummies(source.dummies);
    return file.Take();
}
