#pragma once

#include "render/mesh_node.h"

#include <array>

struct Surface;

// What a track is made of, as a view sees it. The track's loader makes these.

// A surface of the ground or of a building: it lies in the world's space and never moves.
class TrackDecoration : public Renderable
{
public:
    TrackDecoration() : Renderable(RENDERABLE_TRACK_DECORATION) {}
    void Submit(const CameraNode& camera, uint32_t planeMask, RenderQueue& queue) override;

    Surface* surface = nullptr;
    Vector3 centre, halfSize;
};

// A thing that can be knocked over.
class TrackMeshInstance : public RegisteredNode
{
public:
    TrackMeshInstance() : RegisteredNode(RENDERABLE_TRACK_MESH) {}
    void Submit(const CameraNode& camera, uint32_t planeMask, RenderQueue& queue) override;
    void SubmitCoarsest(RenderQueue& queue) const;
    Sphere WorldSphere() const override;

    const Matrix4* world = nullptr; // of the body that it shows
    const LodTable* lods = nullptr; // shared by all of its kind; at least one level
};

// An upright picture that turns to the camera.
struct Billboard
{
    Vector3 centre;
    float halfWidth = 0.0f, halfHeight = 0.0f;
    // Left, top, right and bottom of its part of the texture, in sixteenths.
    std::array<uint8_t, 4> cells{};
    uint32_t colour = 0xFFFFFFFF; // alpha is not read
};
static_assert(sizeof(Billboard) == 28, "the geometry's file has them in this form");

// A tree. Far away it is one billboard, near by surfaces and billboards of its own.
class TrackLodObject : public Renderable
{
public:
    TrackLodObject() : Renderable(RENDERABLE_TRACK_LOD_OBJECT) {}
    void Submit(const CameraNode& camera, uint32_t planeMask, RenderQueue& queue) override;

    int lodClass = 0; // 0 large, 1 small
    const Billboard* farBillboard = nullptr;
    Surface* baseSurface = nullptr;
    Surface* nearSurface = nullptr;
    Surface* elements = nullptr; // its vertex data are as many Billboards as it has primitives
    Matrix4 matrix;              // with the scale in its rows
    Vector3 scale{1, 1, 1};
    const uint32_t* elementColours = nullptr;
};

// The billboard alone, whatever the distance: what may hide the sun.
void SubmitBillboard(const CameraNode& camera, const TrackLodObject& object, RenderQueue& queue);

// How far trees are seen and where they turn into billboards: 0 near, 1 farther, 2 farthest.
void SetDetailDistances(int level);
