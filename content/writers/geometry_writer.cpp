#include "writers/geometry_writer.h"

#include "core/fatal_error.h"

#include <algorithm>
#include <limits>

namespace
{
constexpr size_t kMaxVertices = std::numeric_limits<uint16_t>::max();
constexpr size_t kLastStart = std::numeric_limits<uint16_t>::max(); // of a surface's indices

void Enclose(const ModelSource::Surface& surface, Vector3& minimum, Vector3& maximum)
{
    for (size_t place = 0; place < surface.vertices.size(); place += surface.stride)
    {
        Vector3 position;
        std::memcpy(&position, &surface.vertices[place], sizeof position);
        for (int k = 0; k < 3; ++k)
        {
            minimum[k] = std::min(minimum[k], position[k]);
            maximum[k] = std::max(maximum[k], position[k]);
        }
    }
}
} // namespace

GeometryWriter::GeometryWriter(const std::vector<ModelSource::Material>& materials,
                               const std::vector<ModelSource::Surface>& surfaces)
    : materials_(materials), surfaces_(surfaces)
{
    for (const ModelSource::Surface& surface : surfaces)
        AddSurface(surface);
    for (Buffers& buffers : buffers_)
    {
        buffers.firstStream = streamCount_;
        streamCount_ += buffers.StreamCount();
    }
}

void GeometryWriter::AddSurface(const ModelSource::Surface& surface)
{
    const size_t vertices = surface.vertices.size() / surface.stride;
    const auto fits = [&](const Buffers& b)
    {
        return b.format == surface.format && b.stride == surface.stride &&
               b.staysInMemory == surface.staysInMemory && b.VertexCount() + vertices <= kMaxVertices &&
               b.indices.size() <= kLastStart;
    };
    auto found = surface.verticesOf ? buffers_.begin() + places_.at(*surface.verticesOf).buffers
                                    : std::ranges::find_if(buffers_, fits);
    if (found == buffers_.end())
        found = buffers_.insert(found, {surface.format, surface.stride, surface.staysInMemory, {}, {}});
    if (found->indices.size() > kLastStart)
        FatalError("model: too many triangles share vertices");

    const uint32_t offset = surface.verticesOf ? places_[*surface.verticesOf].vertexOffset
                                               : static_cast<uint32_t>(found->vertices.size());
    const size_t first = offset / surface.stride;
    places_.push_back({static_cast<size_t>(found - buffers_.begin()), offset,
                       static_cast<uint32_t>(found->indices.size() * sizeof(uint16_t))});
    if (!surface.verticesOf)
        found->vertices.insert(found->vertices.end(), surface.vertices.begin(), surface.vertices.end());
    for (const uint16_t index : surface.triangles)
    {
        if (index >= vertices || first + vertices > kMaxVertices)
            FatalError("model: a surface of %zu vertices names vertex %u", vertices, index);
        found->indices.push_back(static_cast<uint16_t>(first + index));
    }
}

void GeometryWriter::WriteMaterials()
{
    WriteCount(materials_);
    for (const ModelSource::Material& material : materials_)
        WriteMaterial(material);
}

void GeometryWriter::WriteMaterial(const ModelSource::Material& material)
{
    Gap(4);
    WriteText(material.name);
    file_.Write(material.blendMode);
    file_.Write(material.flags);
    Gap(4);
    file_.Write(material.shader);
    file_.Write(std::array<uint32_t, 2>{material.isLightMapped, material.transparentLayer});
    Gap(24);
    for (const Vector4& colour : {material.colour4, material.colour1, material.colour3, material.colour2})
        file_.Write(colour);
    file_.Write(material.power);
    for (const std::string& texture : material.textures)
        WriteText(texture);
}

void GeometryWriter::WriteStreams()
{
    file_.Write(streamCount_);
    for (const Buffers& buffers : buffers_)
        WriteStreams(buffers);
}

void GeometryWriter::WriteStreams(const Buffers& buffers)
{
    const auto vertexCount = static_cast<uint32_t>(buffers.VertexCount());
    if (!buffers.IsMemoryAlone())
    {
        file_.Write(std::array{1u, 0u, vertexCount, buffers.stride});
        file_.Write(buffers.format);
        file_.WriteBytes(buffers.vertices);
        file_.Write(std::array{2u, 0u, static_cast<uint32_t>(buffers.indices.size())});
        file_.WriteArray(std::span<const uint16_t>(buffers.indices));
    }
    if (!buffers.IsMemoryAlone() && !buffers.staysInMemory)
        return;
    file_.Write(std::array{3u, 0u, vertexCount, buffers.stride});
    file_.WriteBytes(buffers.vertices);
}

void GeometryWriter::WriteSurfaces()
{
    WriteCount(surfaces_);
    for (size_t i = 0; i < surfaces_.size(); ++i)
        WriteSurface(surfaces_[i], places_[i]);
}

void GeometryWriter::WriteSurface(const ModelSource::Surface& surface, const Place& place)
{
    constexpr uint32_t kPoints = 1, kTriangles = 4;
    const auto indices = static_cast<uint32_t>(surface.triangles.size());
    const auto vertices = static_cast<uint32_t>(surface.vertices.size() / surface.stride);
    const Buffers& buffers = buffers_[place.buffers];
    const bool isBillboards = buffers.IsMemoryAlone();
    file_.Write(std::array{0u, surface.material, vertices, static_cast<uint32_t>(surface.format),
                           isBillboards ? vertices : indices / 3, isBillboards ? kPoints : kTriangles,
                           indices});
    file_.Write(buffers.StreamCount());
    file_.Write(std::array{buffers.firstStream, place.vertexOffset});
    if (isBillboards)
        return;
    file_.Write(std::array{buffers.firstStream + 1, place.indexOffset});
    if (buffers.staysInMemory)
        file_.Write(std::array{buffers.firstStream + 2, place.vertexOffset});
}

LeafBox GeometryWriter::BoxOf(const std::vector<uint32_t>& surfaces) const
{
    constexpr float kFar = std::numeric_limits<float>::max();
    Vector3 minimum{kFar, kFar, kFar}, maximum = -minimum;
    for (const uint32_t i : surfaces)
        Enclose(surfaces_.at(i), minimum, maximum);
    return {(minimum + maximum) * 0.5f, (maximum - minimum) * 0.5f};
}

void GeometryWriter::WriteMesh(const std::string& name, const std::vector<uint32_t>& surfaces)
{
    const LeafBox box = BoxOf(surfaces);
    Gap(8);
    WriteText(name);
    file_.Write(box);
    Gap(4);
    WriteList(surfaces);
}

void GeometryWriter::WriteDummies(const std::vector<ModelSource::Dummy>& dummies)
{
    WriteCount(dummies);
    for (const ModelSource::Dummy& dummy : dummies)
    {
        Gap(4);
        WriteText(dummy.name);
        WriteText("");
        file_.Write(dummy.variants);
        file_.Write(dummy.place);
    }
}
