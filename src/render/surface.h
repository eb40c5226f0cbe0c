#pragma once

#include "core/maths.h"
#include "render/buffers.h"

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

// Number of vertices or indices for this many primitives.
inline int ElementCount(PrimitiveType type, int primitives)
{
    switch (type)
    {
    case PrimitiveType::Points:
        return primitives;
    case PrimitiveType::Lines:
        return primitives * 2;
    case PrimitiveType::LineStrip:
        return primitives + 1;
    case PrimitiveType::Triangles:
        return primitives * 3;
    default:
        return primitives + 2;
    }
}

// A drawable part of a vertex buffer, or of vertices in memory.
struct Surface
{
    // Bits of the flags. The lowest eight are the render queue's bucket.
    static constexpr uint32_t kVerticesChanged = 0x4000; // the vertices in memory are newer than the buffer
    static constexpr uint32_t kNotDrawn = 0x10000;
    static constexpr uint32_t kBlended = 0x80000000;

    int Bucket() const { return static_cast<int>(flags & 0xFF); }
    void SetBucket(int bucket) { flags = (flags & ~0xFFu) | static_cast<uint32_t>(bucket); }

    Material* material = nullptr;
    // A Vector4 for the "Dynamic" shaders, a BonePalette for the "Skinned" ones.
    const void* drawConstants = nullptr;
    uint32_t flags = 0;
    uint32_t format = 0; // the vertex format's code, stored unchanged
    int stride = 0;
    PrimitiveType primitive = PrimitiveType::Triangles;
    int vertexCount = 0;
    int primitiveCount = 0;
    int indexCount = 0; // 0: draws the vertices in order
    int baseVertex = 0;
    int minimumIndex = 0;
    int startIndex = 0;
    VertexBufferRef vertexBuffer;
    IndexBufferRef indexBuffer;
    const void* vertexData = nullptr;
    const uint16_t* indexData = nullptr;
};

// What `drawConstants` points to for a skinned surface.
struct BonePalette
{
    int count = 0; // at most 32
    const Matrix4* matrices = nullptr;
};
