#include "render/model.h"

#include "core/fatal_error.h"
#include "core/file.h"
#include "render/render_device.h"

#include <algorithm>
#include <cstring>
#include <limits>

namespace
{
constexpr uint32_t kVersionWithoutGap = 0x20000; // older files have unused bytes in each surface
constexpr uint32_t kSurfaceFlags = 0xC00;
constexpr uint32_t kMaxLevels = std::size(decltype(LodTable::levels){});
constexpr float kLevelDistance = 10.0f; // m from one level of detail to the next
constexpr uint32_t kMaxCount = std::numeric_limits<uint16_t>::max();

struct Stream
{
    enum Kind : uint32_t
    {
        VERTICES = 1,
        INDICES = 2,
        RAW = 3,
    };

    uint32_t kind = 0;
    size_t count = 0;
    size_t elementSize = 0;
    ByteView bytes; // in the file
    VertexBufferRef vertices;
    IndexBufferRef indices;
    const std::byte* block = nullptr;
};

// Reads the parts of a file in their order. Each number that names something read
// before is checked where it is read.
class ModelReader
{
public:
    ModelReader(ByteView bytes, const std::string& path) : file_(bytes, path), version_(Number("the version"))
    {
    }

    void ReadMaterials(const Model::MaterialCallback& makeMaterial);
    void ReadStreams(std::vector<Bytes>& blocks);
    void ReadSurfaces(std::vector<Surface>& surfaces);
    void ReadMeshes(std::vector<Mesh>& meshes, std::vector<Surface>& surfaces);
    void ReadNodes(std::deque<MeshNode>& nodes, const std::vector<Mesh>& meshes);
    void ReadDummies(std::deque<SceneNode>& dummies);

private:
    uint32_t Number(const char* what) { return file_.Read<uint32_t>(what); }
    void Skip(size_t bytes) { file_.Take(bytes, "unused bytes"); }
    uint32_t Count16(const char* what);
    // A number below `count`, which counts what the file has of `what`.
    uint32_t Index(size_t count, const char* what);

    MaterialDescription ReadMaterial();
    void ReadVertices(Stream& stream);
    void ReadIndices(Stream& stream);
    Surface ReadSurface();
    void ReadReference(Surface& surface);
    void CheckRange(const Surface& surface) const;
    void ReadPlace(SceneNode& node);

    ByteReader file_;
    uint32_t version_;
    std::vector<Material*> materials_;
    std::vector<Stream> streams_;
    // Of the surface that is being read.
    const Stream* vertices_ = nullptr;
    const Stream* indices_ = nullptr;
    size_t bytesInMemory_ = 0;
};

uint32_t ModelReader::Count16(const char* what)
{
    const uint32_t count = Number(what);
    if (count > kMaxCount)
        file_.Refuse("expected at most %u of %s, not %u", kMaxCount, what, count);
    return count;
}

uint32_t ModelReader::Index(size_t count, const char* what)
{
    const uint32_t index = Number(what);
    if (index >= count)
        file_.Refuse("%s %u of %zu", what, index, count);
    return index;
}

void ModelReader::ReadMaterials(const Model::MaterialCallback& makeMaterial)
{
    materials_.resize(file_.ReadCount(124, "materials"));
    for (Material*& material : materials_)
        material = makeMaterial(ReadMaterial());
}

MaterialDescription ModelReader::ReadMaterial()
{
    MaterialDescription description;
    Skip(4);
    description.name = file_.ReadText("a material's name");
    description.blendMode = Number("blend mode");
    description.flags = Number("material flags");
    Skip(4);
    description.shaderIndex = file_.Read<int32_t>("shader");
    Skip(32);
    for (Vector4* colour :
         {&description.colour4, &description.colour1, &description.colour3, &description.colour2})
        *colour = file_.Read<Vector4>("a material's colour");
    description.power = file_.Read<float>("power");
    for (std::string& texture : description.textures)
        texture = file_.ReadText("a texture's name");
    return description;
}

void ModelReader::ReadStreams(std::vector<Bytes>& blocks)
{
    streams_.resize(file_.ReadCount(12, "streams"));
    for (Stream& stream : streams_)
    {
        stream.kind = Number("a stream's kind");
        if (stream.kind < Stream::VERTICES || stream.kind > Stream::RAW)
            FatalError("Invalid stream in file<%s>", file_.File().c_str());
        Skip(4);
        stream.count = Number("a stream's elements");
        if (stream.kind == Stream::VERTICES)
            ReadVertices(stream);
        else if (stream.kind == Stream::INDICES)
            ReadIndices(stream);
        else
        {
            stream.elementSize = Number("a stream's element size");
            stream.bytes = file_.Take(stream.count * stream.elementSize, "a stream");
            stream.block = blocks.emplace_back(stream.bytes.begin(), stream.bytes.end()).data();
        }
    }
}

void Fill(DeviceBuffer& buffer, ByteView bytes, const std::string& file, const char* message)
{
    std::byte* target = buffer.LockRange(0, 0);
    if (!target)
        FatalError("%s: %s", message, file.c_str());
    std::memcpy(target, bytes.data(), bytes.size());
    buffer.Unlock();
}

void ModelReader::ReadVertices(Stream& stream)
{
    stream.elementSize = Number("a vertex's size");
    const uint32_t format = Number("the vertex format");
    stream.bytes = file_.Take(stream.count * stream.elementSize, "vertices");
    if (!stream.bytes.empty())
        stream.vertices = GetRenderDevice()->CreateVertexBuffer(format, static_cast<int>(stream.elementSize),
                                                                static_cast<int>(stream.count),
                                                                USAGE_WRITE_ONLY, POOL_MANAGED);
    if (!stream.vertices)
        FatalError("Cannot create vertex buffers: %s", file_.File().c_str());
    Fill(*stream.vertices, stream.bytes, file_.File(), "Cannot lock vertex buffers");
}

void ModelReader::ReadIndices(Stream& stream)
{
    stream.elementSize = sizeof(uint16_t);
    stream.bytes = file_.Take(stream.count * stream.elementSize, "indices");
    if (!stream.bytes.empty())
        stream.indices = GetRenderDevice()->CreateIndexBuffer(static_cast<int>(stream.count),
                                                              USAGE_WRITE_ONLY, POOL_MANAGED);
    if (!stream.indices)
        FatalError("Cannot create index buffers: %s", file_.File().c_str());
    Fill(*stream.indices, stream.bytes, file_.File(), "Cannot lock index buffers");
}

void ModelReader::ReadSurfaces(std::vector<Surface>& surfaces)
{
    surfaces.resize(file_.ReadCount(32, "surfaces"));
    for (Surface& surface : surfaces)
        surface = ReadSurface();
}

Surface ModelReader::ReadSurface()
{
    Surface surface;
    Skip(4);
    surface.material = materials_[Index(materials_.size(), "material")];
    surface.vertexCount = Count16("a surface's vertices");
    surface.format = Number("the vertex format");
    surface.primitiveCount = Count16("primitives");
    const uint32_t type = Number("the kind of primitives");
    if (type < 1 || type > 6)
        file_.Refuse("expected a kind of primitives from 1 to 6, not %u", type);
    surface.primitive = static_cast<PrimitiveType>(type);
    surface.indexCount = Count16("a surface's indices");
    if (version_ < kVersionWithoutGap)
        Skip(24);

    vertices_ = indices_ = nullptr;
    bytesInMemory_ = 0;
    for (size_t left = file_.ReadCount(8, "stream references"); left > 0; --left)
        ReadReference(surface);
    CheckRange(surface);

    surface.flags = kSurfaceFlags | surface.material->bucket;
    if (surface.material->blendMode != 0)
        surface.flags |= Surface::kBlended;
    return surface;
}

// Where the surface's part of a stream begins. Its indices count from the start of the
// whole vertex buffer, so that the base vertex stays 0.
void ModelReader::ReadReference(Surface& surface)
{
    const Stream& stream = streams_[Index(streams_.size(), "stream")];
    const size_t offset = Number("an offset in a stream");
    if (offset > stream.bytes.size())
        file_.Refuse("offset %zu in a stream of %zu bytes", offset, stream.bytes.size());
    if (stream.kind == Stream::VERTICES)
    {
        vertices_ = &stream;
        surface.stride = static_cast<int>(stream.elementSize);
        surface.minimumIndex = static_cast<int>(offset / stream.elementSize);
        surface.vertexBuffer = stream.vertices;
    }
    else if (stream.kind == Stream::INDICES)
    {
        indices_ = &stream;
        surface.startIndex = static_cast<int>(offset / sizeof(uint16_t));
        surface.indexBuffer = stream.indices;
    }
    else
    {
        surface.vertexData = stream.block + offset;
        bytesInMemory_ = stream.bytes.size() - offset;
    }
}

// What is drawn must lie inside the buffers.
void ModelReader::CheckRange(const Surface& surface) const
{
    if (!vertices_)
        file_.Refuse("expected a surface to have a vertex buffer");
    if (surface.vertexData && static_cast<size_t>(surface.stride) * surface.vertexCount > bytesInMemory_)
        file_.Refuse("expected %d vertices in memory, but only %zu bytes are there", surface.vertexCount,
                     bytesInMemory_);
    if (surface.minimumIndex + static_cast<size_t>(surface.vertexCount) > vertices_->count)
        file_.Refuse("vertices from %d on, %d of them, in a buffer of %zu", surface.minimumIndex,
                     surface.vertexCount, vertices_->count);

    const size_t elements = ElementCount(surface.primitive, surface.primitiveCount);
    if (surface.indexCount == 0 || !indices_)
    {
        if (elements > vertices_->count)
            file_.Refuse("%d primitives in a buffer of %zu vertices", surface.primitiveCount,
                         vertices_->count);
        return;
    }
    const size_t used = std::max<size_t>(elements, surface.indexCount);
    if (surface.startIndex + used > indices_->count)
        file_.Refuse("indices from %d on, %zu of them, in a buffer of %zu", surface.startIndex, used,
                     indices_->count);
    for (size_t i = 0; i < used; ++i)
    {
        uint16_t index;
        std::memcpy(&index, &indices_->bytes[(surface.startIndex + i) * sizeof index], sizeof index);
        if (index >= vertices_->count)
            file_.Refuse("index %u in a buffer of %zu vertices", index, vertices_->count);
    }
}

void ModelReader::ReadMeshes(std::vector<Mesh>& meshes, std::vector<Surface>& surfaces)
{
    meshes.resize(file_.ReadCount(41, "meshes"));
    for (Mesh& mesh : meshes)
    {
        Skip(8);
        file_.ReadText("a mesh's name");
        mesh.bounds.centre = file_.Read<Vector3>("a mesh's centre");
        const auto half = file_.Read<Vector3>("a mesh's size");
        mesh.bounds.minimum = mesh.bounds.centre - half;
        mesh.bounds.maximum = mesh.bounds.centre + half;
        mesh.bounds.radius = Length(half);
        Skip(4);
        for (size_t left = file_.ReadCount(4, "surfaces of a mesh"); left > 0; --left)
            mesh.surfaces.push_back(&surfaces[Index(surfaces.size(), "surface")]);
    }
}

void ModelReader::ReadNodes(std::deque<MeshNode>& nodes, const std::vector<Mesh>& meshes)
{
    for (size_t left = file_.ReadCount(82, "nodes"); left > 0; --left)
    {
        MeshNode& node = nodes.emplace_back();
        Skip(4);
        node.name = file_.ReadText("a node's name");
        file_.ReadText("a node's second name");
        Skip(8);
        ReadPlace(node);
        const uint32_t levels = Number("levels of detail");
        if (levels > kMaxLevels)
            file_.Refuse("expected at most %u levels of detail, not %u", kMaxLevels, levels);
        for (uint32_t i = 0; i < levels; ++i)
            node.lods.levels[i] = {&meshes[Index(meshes.size(), "mesh")], kLevelDistance * i};
        node.lods.count = levels;
        if (levels > 0)
            node.bounds = node.lods.levels[0].mesh->bounds;
    }
}

void ModelReader::ReadDummies(std::deque<SceneNode>& dummies)
{
    for (size_t left = file_.ReadCount(74, "dummies"); left > 0; --left)
    {
        SceneNode& dummy = dummies.emplace_back();
        Skip(4);
        dummy.name = file_.ReadText("a dummy's name");
        file_.ReadText("a dummy's second name");
        Skip(4);
        ReadPlace(dummy);
    }
}

void ModelReader::ReadPlace(SceneNode& node)
{
    node.local = node.world = file_.Read<Matrix4>("a node's matrix");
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
    ModelReader reader(bytes, path);
    reader.ReadMaterials(makeMaterial);
    reader.ReadStreams(blocks_);
    reader.ReadSurfaces(surfaces);
    reader.ReadMeshes(meshes, surfaces);
    reader.ReadNodes(nodes, meshes);
    reader.ReadDummies(dummies);
}
