#pragma once

#include "render/mesh_node.h"

#include <array>

struct Surface;

// The visible parts of a track. The track's loader creates them.

// A surface of the ground or of a building. It is in world space and never moves.
class TrackDecoration : public Renderable
{
public:
    TrackDecoration() : Renderable(RENDERABLE_TRACK_DECORATION) {}
    void Submit(const CameraNode& camera, uint32_t planeMask, RenderQueue& queue) override;

    Surface* surface = nullptr;
    Vector3 centre, halfSize;
};

// An object that can be knocked over.
class TrackMeshInstance : public RegisteredNode
{
public:
    TrackMeshInstance() : RegisteredNode(RENDERABLE_TRACK_MESH) {}
    void Submit(const CameraNode& camera, uint32_t planeMask, RenderQueue& queue) override;
    void SubmitCoarsest(RenderQueue& queue) const;
    Sphere WorldSphere() const override;

    const Matrix4* world = nullptr; // of its physics body
    const LodTable* lods = nullptr; // shared by all objects of this type; at least one level
};

// An upright image that always faces the camera.
struct Billboard
{
    Vector3 centre;
    float halfWidth = 0.0f, halfHeight = 0.0f;
    // Left, top, right and bottom of its part of the texture, in sixteenths.
    std::array<uint8_t, 4> cells{};
    uint32_t colour = 0xFFFFFFFF; // alpha is ignored
};
static_assert(sizeof(Billboard) == 28, "the geometry's file has them in this form");

// A tree. Far away it is a single billboard, close by it has surfaces and billboards of its own.
class TrackLodObject : public Renderable
{
public:
    TrackLodObject() : Renderable(RENDERABLE_TRACK_LOD_OBJECT) {}
    void Submit(const CameraNode& camera, uint32_t planeMask, RenderQueue& queue) override;

    int lodClass = 0; // 0 large, 1 small
    const Billboard* farBillboard = nullptr;
    Surface* baseSurface = nullptr;
    Surface* nearSurface = nullptr;
    Surface* elements = nullptr; // vertex data: one Billboard for each primitive
    Matrix4 matrix;              // including the scale
    Vector3 scale{1, 1, 1};
    const uint32_t* elementColours = nullptr;
};

// Submits only the billboard at any distance, to find out what hides the sun.
void SubmitBillboard(const CameraNode& camera, const TrackLodObject& object, RenderQueue& queue);

// How far away trees are visible, and where they turn into billboards: 0 near, 1 further, 2 furthest.
void SetDetailDistances(int level);
