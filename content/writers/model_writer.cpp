#include "writers/model_writer.h"

#include "core/fatal_error.h"
#include "writers/byte_writer.h"

#include <algorithm>
#include <array>
#include <limits>

namespace
{
constexpr size_t kMaxVertices = std::numeric_limits<uint16_t>::max();

// Surfaces of one layout share their buffers, so that drawing them changes little.
struct Buffers
{
    ModelVertex format;
    uint32_t stride;
    bool staysInMemory;
    Bytes vertices;
    std::vector<uint16_t> indices;
    uint32_t firstStream = 0; // vertices, indices, and a copy of the vertices for shapes that change

    size_t VertexCount() const { return vertices.size() / stride; }
    uint32_t StreamCount() const { return staysInMemory ? 3 : 2; }
};

struct Place
{
    size_t buffers;
    uint32_t vertexOffset, indexOffset; // in bytes
};

class Writer
{
public:
    explicit Writer(const ModelSource& source) : source_(source)
    {
        for (const ModelSource::Surface& surface : source.surfaces)
            AddSurface(surface);
        for (Buffers& buffers : buffers_)
        {
            buffers.firstStream = streamCount_;
            streamCount_ += buffers.StreamCount();
        }
    }

    Bytes Write()
    {
        constexpr uint32_t kVersion = 0x20000;
        file_.Write(kVersion);
        WriteCount(source_.materials);
        for (const ModelSource::Material& material : source_.materials)
            WriteMaterial(material);
        file_.Write(streamCount_);
        for (const Buffers& buffers : buffers_)
            WriteStreams(buffers);
        WriteCount(source_.surfaces);
        for (size_t i = 0; i < source_.surfaces.size(); ++i)
            WriteSurface(source_.surfaces[i], places_[i]);
        WriteMeshes();
        WriteNodes();
        return file_.Take();
    }

private:
    void AddSurface(const ModelSource::Surface& surface)
    {
        const size_t vertices = surface.vertices.size() / surface.stride;
        const auto fits = [&](const Buffers& b)
        {
            return b.format == surface.format && b.stride == surface.stride &&
                   b.staysInMemory == surface.staysInMemory && b.VertexCount() + vertices <= kMaxVertices;
        };
        auto found = std::ranges::find_if(buffers_, fits);
        if (found == buffers_.end())
            found = buffers_.insert(found, {surface.format, surface.stride, surface.staysInMemory, {}, {}});

        const size_t first = found->VertexCount();
        places_.push_back({static_cast<size_t>(found - buffers_.begin()),
                           static_cast<uint32_t>(found->vertices.size()),
                           static_cast<uint32_t>(found->indices.size() * sizeof(uint16_t))});
        found->vertices.insert(found->vertices.end(), surface.vertices.begin(), surface.vertices.end());
        for (const uint16_t index : surface.triangles)
        {
            if (index >= vertices || first + vertices > kMaxVertices)
                FatalError("model: a surface of %zu vertices names vertex %u", vertices, index);
            found->indices.push_back(static_cast<uint16_t>(first + index));
        }
    }

    template <typename T> void WriteCount(const std::vector<T>& list)
    {
        file_.Write(static_cast<uint32_t>(list.size()));
    }
    void WriteText(const std::string& text)
    {
        file_.WriteText(text);
        file_.Write('\0');
    }
    void Gap(size_t bytes) { file_.WriteBytes(Bytes(bytes)); }

    void WriteMaterial(const ModelSource::Material& material)
    {
        Gap(4);
        WriteText(material.name);
        file_.Write(material.blendMode);
        file_.Write(material.flags);
        Gap(4);
        file_.Write(material.shader);
        Gap(32);
        for (const Vector4& colour : {material.colour4, material.colour1, material.colour3, material.colour2})
            file_.Write(colour);
        file_.Write(material.power);
        for (const std::string& texture : material.textures)
            WriteText(texture);
    }

    void WriteStreams(const Buffers& buffers)
    {
        const auto vertexCount = static_cast<uint32_t>(buffers.VertexCount());
        file_.Write(std::array{1u, 0u, vertexCount, buffers.stride});
        file_.Write(buffers.format);
        file_.WriteBytes(buffers.vertices);
        file_.Write(std::array{2u, 0u, static_cast<uint32_t>(buffers.indices.size())});
        file_.WriteArray(std::span<const uint16_t>(buffers.indices));
        if (!buffers.staysInMemory)
            return;
        file_.Write(std::array{3u, 0u, vertexCount, buffers.stride});
        file_.WriteBytes(buffers.vertices);
    }

    void WriteSurface(const ModelSource::Surface& surface, const Place& place)
    {
        constexpr uint32_t kTriangles = 4;
        const auto indices = static_cast<uint32_t>(surface.triangles.size());
        const Buffers& buffers = buffers_[place.buffers];
        file_.Write(std::array{0u, surface.material,
                               static_cast<uint32_t>(surface.vertices.size() / surface.stride),
                               static_cast<uint32_t>(surface.format), indices / 3, kTriangles, indices});
        file_.Write(buffers.StreamCount());
        file_.Write(std::array{buffers.firstStream, place.vertexOffset});
        file_.Write(std::array{buffers.firstStream + 1, place.indexOffset});
        if (buffers.staysInMemory)
            file_.Write(std::array{buffers.firstStream + 2, place.vertexOffset});
    }

    // One for each level of each node.
    void WriteMeshes()
    {
        uint32_t count = 0;
        for (const ModelSource::Node& node : source_.nodes)
            count += static_cast<uint32_t>(node.levels.size());
        file_.Write(count);
        for (const ModelSource::Node& node : source_.nodes)
            for (const std::vector<uint32_t>& surfaces : node.levels)
                WriteMesh(node.name, surfaces);
    }

    void WriteMesh(const std::string& name, const std::vector<uint32_t>& surfaces)
    {
        constexpr float kFar = std::numeric_limits<float>::max();
        Vector3 minimum{kFar, kFar, kFar}, maximum = -minimum;
        for (const uint32_t i : surfaces)
            Enclose(source_.surfaces.at(i), minimum, maximum);
        Gap(8);
        WriteText(name);
        file_.Write((minimum + maximum) * 0.5f);
        file_.Write((maximum - minimum) * 0.5f);
        Gap(4);
        WriteCount(surfaces);
        file_.WriteArray(std::span<const uint32_t>(surfaces));
    }

    static void Enclose(const ModelSource::Surface& surface, Vector3& minimum, Vector3& maximum)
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

    void WriteNodes()
    {
        uint32_t mesh = 0;
        WriteCount(source_.nodes);
        for (const ModelSource::Node& node : source_.nodes)
        {
            Gap(4);
            WriteText(node.name);
            WriteText("");
            Gap(8);
            file_.Write(node.place);
            WriteCount(node.levels);
            for (size_t i = 0; i < node.levels.size(); ++i)
                file_.Write(mesh++);
        }
        WriteCount(source_.dummies);
        for (const ModelSource::Dummy& dummy : source_.dummies)
        {
            Gap(4);
            WriteText(dummy.name);
            WriteText("");
            Gap(4);
            file_.Write(dummy.place);
        }
    }

    const ModelSource& source_;
    std::vector<Buffers> buffers_;
    std::vector<Place> places_; // of each surface
    uint32_t streamCount_ = 0;
    ByteWriter file_;
};
} // namespace

Bytes WriteModel(const ModelSource& source)
{
    return Writer(source).Write();
}
