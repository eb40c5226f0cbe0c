#pragma once

#include <cstdint>

class CameraNode;
class RenderQueue;

// The type of an object, for code that handles mixed lists.
enum RenderableKind
{
    RENDERABLE_NODE = 0,
    RENDERABLE_MESH = 1,
    RENDERABLE_LIGHT = 2,
    RENDERABLE_CAMERA = 3,
    RENDERABLE_TRACK_MESH = 6,
    RENDERABLE_TRACK_DECORATION = 11,
    RENDERABLE_TRACK_LOD_OBJECT = 12,
};

// Anything visible.
class Renderable
{
public:
    explicit Renderable(RenderableKind kind) : kind(kind) {}
    virtual ~Renderable() = default;
    Renderable(const Renderable&) = delete;
    Renderable& operator=(const Renderable&) = delete;

    // Adds whatever is to be drawn to the render queue of one view. Bit i of the mask is set if the object
    // may cross plane i of the frustum.
    virtual void Submit(const CameraNode& /*camera*/, uint32_t /*planeMask*/, RenderQueue& /*queue*/) {}

    const RenderableKind kind;
};
