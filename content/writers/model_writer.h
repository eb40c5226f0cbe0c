#pragma once

#include "core/byte_reader.h"
#include "core/maths.h"

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

// The vertex layouts that the game's materials expect.
enum class ModelVertex : uint32_t
{
    PositionNormalTexture = 0x112,       // 32 bytes
    PositionNormalColourTexture = 0x152, // 36 bytes
    PositionColourTexture = 0x142,       // 24 bytes
    PositionTwoTextures = 0x202,         // 28 bytes; the light map's coordinates come first
    Billboard = 0,                       // 28 bytes: tree leaves, which are only kept in memory
};

// The shapes, materials and named points of a .kgm file.
struct ModelSource
{
    struct Material
    {
        std::string name;
        uint32_t blendMode = 0;
        uint32_t flags = 0;
        uint32_t shader = 15; // index in the shader list
        Vector4 colour1{1, 1, 1, 1}, colour2{}, colour3{}, colour4{1, 1, 1, 1};
        float power = 0.0f;
        std::array<std::string, 3> textures{};
        bool isLightMapped = false;    // lit by the stage's light map; its own texture is textures[1]
        uint32_t transparentLayer = 0; // lower layers are drawn first
    };

    // Triangles of one material. Vertices start with their position.
    struct Surface
    {
        uint32_t material = 0;
        ModelVertex format = ModelVertex::PositionNormalTexture;
        uint32_t stride = 32;
        Bytes vertices;
        std::vector<uint16_t> triangles; // three vertices each, clockwise seen from outside
        bool staysInMemory = false;      // for shapes that change at run time
        // The number of an earlier surface, if this is a coarser one with the same vertices.
        std::optional<uint32_t> verticesOf = {};
    };

    struct Node
    {
        std::string name;
        Matrix4 place;
        std::vector<std::vector<uint32_t>> levels; // up to three levels of detail, finest first
    };

    struct Dummy
    {
        std::string name;
        Matrix4 place;
        uint32_t variants = 0; // the track variants that include it
    };

    std::vector<Material> materials;
    std::vector<Surface> surfaces;
    std::vector<Node> nodes;
    std::vector<Dummy> dummies;

    template <typename Vertex>
    static Surface Triangles(uint32_t material, ModelVertex format, const std::vector<Vertex>& vertices,
                             std::vector<uint16_t> triangles)
    {
        const ByteView bytes = std::as_bytes(std::span(vertices));
        return {material, format, sizeof(Vertex), {bytes.begin(), bytes.end()}, std::move(triangles)};
    }
};

Bytes WriteModel(const ModelSource& source);
