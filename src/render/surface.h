#pragma once

#include "render/resources.h"

#include <cstdint>

struct Material;

enum class PrimitiveType : uint32_t
{
    Points = 1,
    Lines = 2,
    LineStrip = 3,
    Triangles = 4,
    TriangleStrip = 5,
    TriangleFan = 6,
};

// A drawable range of one vertex buffer, or of vertices in memory.
struct Surface
{
    static constexpr uint32_t kVerticesChanged = 0x4000; // the copy in memory is newer than the buffer

    Material* material = nullptr;
    // Four floats for the "Dynamic" shaders, or the bones of the "Skinned" ones.
    const void* drawConstants = nullptr;
    uint32_t flags = 0;
    uint32_t format = 0; // the vertex format's code, stored unchanged
    uint32_t stride = 0;
    PrimitiveType primitive = PrimitiveType::Triangles;
    uint16_t vertexCount = 0;
    uint16_t primitiveCount = 0;
    uint16_t indexCount = 0;
    uint16_t baseVertex = 0;
    uint16_t minimumIndex = 0;
    uint16_t startIndex = 0;
    VertexBufferRef vertexBuffer;
    IndexBufferRef indexBuffer;
    const void* vertexData = nullptr;
    const uint16_t* indexData = nullptr;
};

// What `drawConstants` points to for a skinned surface.
struct BonePalette
{
    int count = 0;
    const struct Matrix4* matrices = nullptr;
};
