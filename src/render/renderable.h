#pragma once

#include <cstdint>

class CameraNode;
class RenderQueue;

// What an object is, for code that walks mixed lists.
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

// Something that can be seen.
class Renderable
{
public:
    explicit Renderable(RenderableKind kind) : kind(kind) {}
    virtual ~Renderable() = default;
    Renderable(const Renderable&) = delete;
    Renderable& operator=(const Renderable&) = delete;

    // Puts what is to be drawn into the queue of one view. Bit i of the mask is set when
    // the object may reach beyond plane i of the view.
    virtual void Submit(const CameraNode& /*camera*/, uint32_t /*planeMask*/, RenderQueue& /*queue*/) {}

    const RenderableKind kind;
};
