/*
 * Reads a model's geometry from a binary file, front to back, and creates its device buffers.
 * Materials and streams must be read before the surfaces, which refer to both by number, and
 * surfaces before meshes. Each surface is checked against the streams it refers to. Bad data ends
 * in Refuse or FatalError, and the code after them counts on their not returning.
 */
#include "render/geometry_reader.h"

#include "core/fatal_error.h"
#include "render/render_device.h"

#include <algorithm>
#include <cstring>
#include <limits>

namespace
{
constexpr uint32_t kSurfaceFlags = 0xC00;
constexpr uint32_t kMaxCount = std::numeric_limits<uint16_t>::max();

void Fill(DeviceBuffer& buffer, ByteView bytes, const std::string& file, const char* message)
{
    std::byte* target = buffer.LockRange(0, 0);
    if (!target)
        FatalError("%s: %s", message, file.c_str());
    // The buffer must hold all the bytes. Both callers create it from the same count and element
    // size as the bytes.
    std::memcpy(target, bytes.data(), bytes.size());
    buffer.Unlock();
}

// Offset of the colour in a vertex; 0 if there is none.
size_t ColourOffset(uint32_t format)
{
    // The position takes 12 bytes and a normal another 12, so a colour follows at 12 or 24. Offset
    // 0 belongs to the position and can therefore mean none.
    constexpr uint32_t kNormal = 0x10, kDiffuse = 0x40;
    return (format & kDiffuse) == 0 ? 0 : (format & kNormal) != 0 ? 24 : 12;
}
} // namespace

// The version is the first number in the file, so file_ has to be initialised before version_.
GeometryReader::GeometryReader(ByteView bytes, const std::string& path)
    : file_(bytes, path), version_(Number("the version"))
{
}

uint32_t GeometryReader::Count16(const char* what)
{
    // 65535 is accepted and 65536 refused, so the counts fit an int in the sums below.
    const uint32_t count = Number(what);
    if (count > kMaxCount)
        file_.Refuse("%s: expected at most %u, found %u", what, kMaxCount, count);
    return count;
}

uint32_t GeometryReader::Index(size_t count, const char* what)
{
    const uint32_t index = Number(what);
    // With a count of 0 every index is refused.
    if (index >= count)
        file_.Refuse("%s %u of %zu", what, index, count);
    return index;
}

void GeometryReader::ReadMaterials(const Model::MaterialCallback& makeMaterial)
{
    materials_.resize(file_.ReadCount(124, "materials"));
    // The order is kept, because surfaces name their material by its position. ReadSurface
    // dereferences the pointer, so the callback must not return null.
    for (Material*& material : materials_)
        material = makeMaterial(ReadMaterial());
}

MaterialDescription GeometryReader::ReadMaterial()
{
    MaterialDescription description;
    Skip(4);
    description.name = file_.ReadText("a material's name");
    description.blendMode = Number("blend mode");
    description.flags = Number("material flags");
    Skip(4);
    description.shaderIndex = file_.Read<int32_t>("shader");
    description.isLightMapped = Number("whether a material takes the stage's light") != 0;
    description.transparentLayer = Number("a material's layer");
    Skip(24);
    // The list follows the order in the file, which is not that of the numbers in the names.
    for (Vector4* colour :
         {&description.colour4, &description.colour1, &description.colour3, &description.colour2})
        *colour = file_.Read<Vector4>("a material's colour");
    description.power = file_.Read<float>("power");
    for (std::string& texture : description.textures)
        texture = file_.ReadText("a texture's name");
    return description;
}

void GeometryReader::ReadStreams(std::vector<Bytes>& blocks, std::span<const uint32_t> colours)
{
    streams_.resize(file_.ReadCount(12, "streams"));
    for (Stream& stream : streams_)
    {
        stream.kind = Number("a stream's kind");
        // The branches below treat everything that is neither vertices nor indices as plain
        // memory, so other kinds must be stopped here.
        if (stream.kind < Stream::VERTICES || stream.kind > Stream::RAW)
            FatalError("Invalid stream in file<%s>", file_.File().c_str());
        Skip(4);
        stream.count = Number("a stream's elements");
        if (stream.kind == Stream::VERTICES)
            ReadVertices(stream, colours);
        else if (stream.kind == Stream::INDICES)
            ReadIndices(stream);
        else
        {
            stream.elementSize = Number("a stream's element size");
            stream.bytes = file_.Take(stream.count * stream.elementSize, "a stream");
            // Surfaces point into this copy, so blocks must live as long as they do.
            stream.block = blocks.emplace_back(stream.bytes.begin(), stream.bytes.end()).data();
        }
    }
}

void GeometryReader::ReadVertices(Stream& stream, std::span<const uint32_t> colours)
{
    stream.elementSize = Number("a vertex's size");
    const uint32_t format = Number("the vertex format");
    stream.bytes = file_.Take(stream.count * stream.elementSize, "vertices");
    // An empty stream gets no buffer and so ends in the same error as a failed creation.
    if (!stream.bytes.empty())
        stream.vertices = GetRenderDevice()->CreateVertexBuffer(format, static_cast<int>(stream.elementSize),
                                                                static_cast<int>(stream.count),
                                                                USAGE_WRITE_ONLY, POOL_MANAGED);
    if (!stream.vertices)
        FatalError("Cannot create vertex buffers: %s", file_.File().c_str());
    const size_t colourOffset = ColourOffset(format);
    if (colours.empty() || colourOffset == 0)
    {
        Fill(*stream.vertices, stream.bytes, file_.File(), "Cannot lock vertex buffers");
        return;
    }
    // All vertices have the same size, so one check covers them all: a colour at 24 needs at least
    // 28 bytes. It also rules out a size of 0, with which the loop below would not advance.
    if (colourOffset + sizeof(uint32_t) > stream.elementSize)
        file_.Refuse("vertices of %zu bytes have no room for a colour", stream.elementSize);
    // Colours are replaced in a copy; stream.bytes keeps the values from the file.
    Bytes coloured(stream.bytes.begin(), stream.bytes.end());
    for (size_t place = colourOffset; place < coloured.size(); place += stream.elementSize)
    {
        uint32_t colour;
        // Copied bytewise, as the colour need not be aligned.
        std::memcpy(&colour, &coloured[place], sizeof colour);
        colour = ColourOf(colour, colours);
        std::memcpy(&coloured[place], &colour, sizeof colour);
    }
    Fill(*stream.vertices, coloured, file_.File(), "Cannot lock vertex buffers");
}

uint32_t GeometryReader::ColourOf(uint32_t stored, std::span<const uint32_t> colours) const
{
    // A top byte of 0xFF marks a finished colour: 0xFF102030 is returned as it is. Otherwise the
    // lower 24 bits are a place in the table, so 5 gives colours[5].
    if (stored >= 0xFF000000 || colours.empty())
        return stored;
    const uint32_t place = stored & 0xFFFFFF;
    if (place >= colours.size())
        file_.Refuse("colour %u of %zu in vertexcolors", place, colours.size());
    return colours[place];
}

void GeometryReader::ReadIndices(Stream& stream)
{
    // Indices have 16 bits, and unlike the other streams this one has no element size in the file.
    stream.elementSize = sizeof(uint16_t);
    stream.bytes = file_.Take(stream.count * stream.elementSize, "indices");
    if (!stream.bytes.empty())
        stream.indices = GetRenderDevice()->CreateIndexBuffer(static_cast<int>(stream.count),
                                                              USAGE_WRITE_ONLY, POOL_MANAGED);
    if (!stream.indices)
        FatalError("Cannot create index buffers: %s", file_.File().c_str());
    Fill(*stream.indices, stream.bytes, file_.File(), "Cannot lock index buffers");
}

void GeometryReader::ReadSurfaces(std::vector<Surface>& surfaces)
{
    // 32 is the least size of a surface in the file: eight fields of 4 bytes, the last being the
    // number of references. It has to change with the layout.
    surfaces.resize(file_.ReadCount(32, "surfaces"));
    for (Surface& surface : surfaces)
        surface = ReadSurface();
}

Surface GeometryReader::ReadSurface()
{
    Surface surface;
    Skip(4);
    surface.material = materials_[Index(materials_.size(), "material")];
    surface.vertexCount = Count16("a surface's vertices");
    surface.format = Number("the vertex format");
    surface.primitiveCount = Count16("primitives");
    const uint32_t type = Number("the kind of primitives");
    if (type < 1 || type > 6)
        file_.Refuse("expected a primitive type from 1 to 6, found %u", type);
    surface.primitive = static_cast<PrimitiveType>(type);
    surface.indexCount = Count16("a surface's indices");
    // Older files have a box here, which must be read for the next field to be found. Boxes are
    // stored in the order of the surfaces.
    if (version_ < kVersionWithoutBoxes)
        surfaceBoxes_.push_back(file_.Read<SurfaceBox>("a surface's box"));

    // These describe one surface's streams. Left over from the previous surface, they would let
    // CheckRange test against the wrong buffers.
    vertices_ = indices_ = nullptr;
    bytesInMemory_ = 0;
    for (size_t left = file_.ReadCount(8, "stream references"); left > 0; --left)
        ReadReference(surface);
    // Waits for all references, as they may come in any order.
    CheckRange(surface);

    surface.flags = kSurfaceFlags | surface.material->bucket;
    if (surface.material->blendMode != 0)
        surface.flags |= Surface::kBlended;
    return surface;
}

// Where the surface's data begins in a stream. Its indices count from the start of the whole vertex buffer,
// so the base vertex stays 0.
void GeometryReader::ReadReference(Surface& surface)
{
    const Stream& stream = streams_[Index(streams_.size(), "stream")];
    const size_t offset = Number("an offset in a stream");
    // An offset equal to the size is allowed and leaves 0 bytes; CheckRange decides whether that
    // is enough.
    if (offset > stream.bytes.size())
        file_.Refuse("offset %zu in a stream of %zu bytes", offset, stream.bytes.size());
    if (stream.kind == Stream::VERTICES)
    {
        vertices_ = &stream;
        surface.stride = static_cast<int>(stream.elementSize);
        // From bytes to vertices: offset 96 with vertices of 32 bytes gives 3. The size cannot be
        // 0, since such a stream is empty and ReadVertices has already stopped at it.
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
        // Billboards are in no vertex buffer, so the stride is theirs.
        if (!vertices_)
            surface.stride = static_cast<int>(stream.elementSize);
    }
}

// All vertices and indices drawn must be inside their buffers.
void GeometryReader::CheckRange(const Surface& surface) const
{
    if (!vertices_ && !surface.vertexData)
        file_.Refuse("expected a surface to have a vertex buffer");
    // Without a vertex buffer, memory must hold an element for each vertex and each primitive,
    // whichever are more: 4 vertices and 10 primitives need 10.
    const int inMemory =
        vertices_ ? surface.vertexCount : std::max(surface.vertexCount, surface.primitiveCount);
    if (surface.vertexData && static_cast<size_t>(surface.stride) * inMemory > bytesInMemory_)
        file_.Refuse("expected %d vertices in memory, found only %zu bytes", inMemory, bytesInMemory_);
    // What follows concerns buffers only; data in memory has been checked by now.
    if (!vertices_)
        return;
    if (surface.minimumIndex + static_cast<size_t>(surface.vertexCount) > vertices_->count)
        file_.Refuse("expected %d vertices from %d on, found a buffer of %zu", surface.vertexCount,
                     surface.minimumIndex, vertices_->count);

    const size_t elements = ElementCount(surface.primitive, surface.primitiveCount);
    // No indices, or no index buffer, means that the vertices are drawn in sequence.
    if (surface.indexCount == 0 || !indices_)
    {
        if (elements > vertices_->count)
            file_.Refuse("%d primitives in a buffer of %zu vertices", surface.primitiveCount,
                         vertices_->count);
        return;
    }
    // The primitives may need more indices than the surface states, or fewer; the larger number is
    // checked.
    const size_t used = std::max<size_t>(elements, surface.indexCount);
    if (surface.startIndex + used > indices_->count)
        file_.Refuse("expected %zu indices from %d on, found a buffer of %zu", used, surface.startIndex,
                     indices_->count);
    for (size_t i = 0; i < used; ++i)
    {
        uint16_t index;
        std::memcpy(&index, &indices_->bytes[(surface.startIndex + i) * sizeof index], sizeof index);
        // Compared with the whole buffer, not with the surface's own vertices, because indices
        // count from the buffer's start.
        if (index >= vertices_->count)
            file_.Refuse("index %u in a buffer of %zu vertices", index, vertices_->count);
    }
}

void GeometryReader::ReadMeshes(std::vector<Mesh>& meshes, std::vector<Surface>& surfaces)
{
    meshes.resize(file_.ReadCount(41, "meshes"));
    for (Mesh& mesh : meshes)
    {
        Skip(8);
        // The name is not kept, but has to be read to reach the fields after it.
        file_.ReadText("a mesh's name");
        mesh.bounds.centre = file_.Read<Vector3>("a mesh's centre");
        const auto half = file_.Read<Vector3>("a mesh's size");
        mesh.bounds.minimum = mesh.bounds.centre - half;
        mesh.bounds.maximum = mesh.bounds.centre + half;
        // The sphere encloses the box: a half size of (2, 3, 6) gives a radius of 7.
        mesh.bounds.radius = Length(half);
        Skip(4);
        // Meshes keep pointers into the surfaces, so that vector must not grow or be moved from
        // element to element afterwards.
        for (size_t left = file_.ReadCount(4, "surfaces of a mesh"); left > 0; --left)
            mesh.surfaces.push_back(&Drawable(surfaces, Index(surfaces.size(), "surface")));
    }
}

// Refuses surfaces whose vertices are only in memory; a mesh cannot contain them.
Surface& GeometryReader::Drawable(std::vector<Surface>& surfaces, uint32_t i) const
{
    if (!surfaces[i].vertexBuffer)
        file_.Refuse("expected surface %u to have a vertex buffer", i);
    return surfaces[i];
}

void GeometryReader::ReadDummies(std::deque<SceneNode>& dummies, uint32_t variants)
{
    for (size_t left = file_.ReadCount(74, "dummies"); left > 0; --left)
    {
        // A deque does not move its elements when it grows at the end, so references to earlier
        // dummies stay valid.
        SceneNode& dummy = dummies.emplace_back();
        Skip(4);
        dummy.name = file_.ReadText("a dummy's name");
        file_.ReadText("a dummy's second name");
        const uint32_t mask = Number("a dummy's variants");
        dummy.local = dummy.world = file_.Read<Matrix4>("a dummy's place");
        // Variants of 0 keep every dummy. Otherwise one shared bit is enough: with variants 4,
        // mask 6 stays and mask 2 goes. The dummy is dropped only after all its fields are read,
        // so that the next one starts in the right place.
        if (variants != 0 && (mask & variants) == 0)
            dummies.pop_back();
    }
}
