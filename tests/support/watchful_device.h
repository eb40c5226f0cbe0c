#pragma once

#include "support/counting_device.h"

#include <cstring>
#include <span>
#include <string>

inline bool AreFinite(std::span<const float> numbers)
{
    float sum = 0.0f;
    for (const float number : numbers)
        sum += number * 0.0f; // NaN if any number is infinite or NaN
    return sum == 0.0f;
}

inline bool IsFinite(const Vector3& vector)
{
    return AreFinite({&vector.x, 3});
}

inline bool IsFinite(const Matrix4& matrix)
{
    return AreFinite({&matrix.m[0][0], 16});
}

// Keeps the first fault, not the ten thousand that follow from it.
class Faults
{
public:
    void Check(bool good, const char* what)
    {
        if (!good && first_.empty())
            first_ = what;
    }
    const std::string& First() const { return first_; }

private:
    std::string first_;
};

// Checks everything that is drawn, and stores none of it.
class WatchfulDevice : public CountingDevice
{
public:
    WatchfulDevice(Faults& faults, int width, int height) : CountingDevice(width, height), faults_(faults) {}

    void SetWorld(const Matrix4& world) override
    {
        faults_.Check(IsFinite(world), "the world matrix of an object");
        CountingDevice::SetWorld(world);
    }
    void SetCamera(const Matrix4& camera) override
    {
        faults_.Check(IsFinite(camera), "a camera's view matrix");
        CountingDevice::SetCamera(camera);
    }
    void SetProjection(const ProjectionRecord& record) override
    {
        faults_.Check(AreFinite({&record.left, 6}), "a projection");
        CountingDevice::SetProjection(record);
    }
    void SetBoneMatrices(int count, const Matrix4* matrices) override
    {
        faults_.Check(AreFinite({&matrices->m[0][0], static_cast<size_t>(count) * 16}), "a driver's bones");
    }
    int AddQuad(const SpriteVertex (&vertices)[4]) override
    {
        for (const SpriteVertex& vertex : vertices)
            faults_.Check(AreFinite({&vertex.x, 3}), "a HUD quad");
        return 1;
    }
    int AddSprite(const SpriteRect& sprite) override
    {
        faults_.Check(AreFinite({&sprite.x0, 8}), "a sprite");
        return 1;
    }
    // Geometry built for this frame: particles, skid marks, shadows, grass.
    void DrawSurface(Surface* surface, uint32_t drawWord) override
    {
        CountingDevice::DrawSurface(surface, drawWord);
        VertexBuffer* buffer = surface->vertexBuffer.get();
        if (!buffer || (buffer->usage & USAGE_DYNAMIC) == 0)
            return;
        const int stride = surface->stride, bytes = stride * surface->vertexCount;
        const std::byte* vertices = buffer->LockRange(stride * surface->baseVertex, bytes);
        faults_.Check(vertices != nullptr, "vertices beyond the end of their buffer");
        for (int at = 0; vertices && at < bytes; at += stride)
        {
            Vector3 place;
            std::memcpy(&place, vertices + at, sizeof place);
            faults_.Check(IsFinite(place), "a vertex built for this frame");
        }
        buffer->Unlock();
    }

private:
    Faults& faults_;
};
