#pragma once

#include "writers/byte_writer.h"
#include "writers/model_writer.h"
#include "writers/static_tree_writer.h"

// The parts that model and stage files share, written one by one in the file's order.
class GeometryWriter
{
public:
    // Both lists must outlive the writer.
    GeometryWriter(const std::vector<ModelSource::Material>& materials,
                   const std::vector<ModelSource::Surface>& surfaces);

    void WriteMaterials();
    void WriteStreams();
    void WriteSurfaces();
    void WriteMesh(const std::string& name, const std::vector<uint32_t>& surfaces);
    void WriteDummies(const std::vector<ModelSource::Dummy>& dummies);

    template <typename T> void Write(const T& value) { file_.Write(value); }
    template <typename T> void WriteCount(const std::vector<T>& list)
    {
        file_.Write(static_cast<uint32_t>(list.size()));
    }
    template <typename T> void WriteList(const std::vector<T>& list)
    {
        WriteCount(list);
        file_.WriteArray(std::span<const T>(list));
    }
    void WriteText(const std::string& text)
    {
        file_.WriteText(text);
        file_.Write('\0');
    }
    void Gap(size_t bytes) { file_.WriteBytes(Bytes(bytes)); }
    Bytes Take() { return file_.Take(); }

    // The bounding box of these surfaces.
    LeafBox BoxOf(const std::vector<uint32_t>& surfaces) const;

private:
    // Surfaces with the same vertex layout share buffers, which saves state changes while drawing.
    struct Buffers
    {
        ModelVertex format;
        uint32_t stride;
        bool staysInMemory;
        Bytes vertices;
        std::vector<uint16_t> indices;
        uint32_t firstStream = 0; // vertices, indices, and a copy of the vertices for meshes that deform

        size_t VertexCount() const { return vertices.size() / stride; }
        bool IsMemoryAlone() const { return format == ModelVertex::Billboard; }
        uint32_t StreamCount() const { return IsMemoryAlone() ? 1 : staysInMemory ? 3 : 2; }
    };

    struct Place
    {
        size_t buffers;
        uint32_t vertexOffset, indexOffset; // in bytes
    };

    void AddSurface(const ModelSource::Surface& surface);
    void WriteMaterial(const ModelSource::Material& material);
    void WriteStreams(const Buffers& buffers);
    void WriteSurface(const ModelSource::Surface& surface, const Place& place);

    const std::vector<ModelSource::Material>& materials_;
    const std::vector<ModelSource::Surface>& surfaces_;
    std::vector<Buffers> buffers_;
    std::vector<Place> places_; // of each surface
    uint32_t streamCount_ = 0;
    ByteWriter file_;
};
