#pragma once

#include "core/byte_reader.h"
#include "render/model.h"

#include <deque>
#include <span>
#include <string>
#include <vector>

// Reads what model and stage files have in common, section by section in the order of the file. Every index
// is checked against what has been read before.
class GeometryReader
{
public:
    GeometryReader(ByteView bytes, const std::string& path);

    void ReadMaterials(const Model::MaterialCallback& makeMaterial);
    // Vertex colours below 0xFF000000 are indices into `colours`, or stay as they are without such a table.
    void ReadStreams(std::vector<Bytes>& blocks, std::span<const uint32_t> colours = {});
    void ReadSurfaces(std::vector<Surface>& surfaces);
    void ReadMeshes(std::vector<Mesh>& meshes, std::vector<Surface>& surfaces);
    // Only those whose variants include one of these bits; all of them for 0.
    void ReadDummies(std::deque<SceneNode>& dummies, uint32_t variants = 0);

    uint32_t Version() const { return version_; }
    ByteReader& File() { return file_; }
    Material* MaterialAt(size_t i) const { return materials_[i]; }
    size_t MaterialCount() const { return materials_.size(); }
    uint32_t Number(const char* what) { return file_.Read<uint32_t>(what); }
    void Skip(size_t bytes) { file_.Take(bytes, "unused bytes"); }
    // Reads an index below `count`. `what` names its target in error messages.
    uint32_t Index(size_t count, const char* what);
    uint32_t ColourOf(uint32_t stored, std::span<const uint32_t> colours) const;
    // Refuses a surface without a vertex buffer, such as the leaves of a tree.
    Surface& Drawable(std::vector<Surface>& surfaces, uint32_t i) const;

    // Older files store a box with each surface.
    static constexpr uint32_t kVersionWithoutBoxes = 0x20000;
    struct SurfaceBox
    {
        Vector3 centre, half;
    };
    const std::vector<SurfaceBox>& SurfaceBoxes() const { return surfaceBoxes_; }

private:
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

    uint32_t Count16(const char* what);
    MaterialDescription ReadMaterial();
    void ReadVertices(Stream& stream, std::span<const uint32_t> colours);
    void ReadIndices(Stream& stream);
    Surface ReadSurface();
    void ReadReference(Surface& surface);
    void CheckRange(const Surface& surface) const;

    ByteReader file_;
    uint32_t version_;
    std::vector<Material*> materials_;
    std::vector<Stream> streams_;
    std::vector<SurfaceBox> surfaceBoxes_;
    // Streams of the surface being read.
    const Stream* vertices_ = nullptr;
    const Stream* indices_ = nullptr;
    size_t bytesInMemory_ = 0;
};
