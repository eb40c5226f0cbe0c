#pragma once

#include "core/exported.h"
#include "physics/physics_surface.h"
#include "render/material.h"
#include "render/mesh_node.h"
#include "render/render_device.h"

#include <array>
#include <vector>

struct MeshTriangle;
class Track;

// The shadow of one moving thing on the ground, from a light as far away as the sun. The
// thing's outline is drawn into a texture, and the ground below it once more with that
// texture. A second, simple shadow darkens the ground around the thing's foot.
class ParallelShadow
{
public:
    enum Flags : uint32_t
    {
        PROJECTED = 1,
        BLOB = 4,
        SKINNED = 8, // the caster has bones
    };

    ParallelShadow() = default;
    ParallelShadow(const ParallelShadow&) = delete;
    ParallelShadow& operator=(const ParallelShadow&) = delete;

    // Those that are drawn. Who adds a shadow takes it out again.
    EXPORTED static void AddShadow(ParallelShadow* shadow);
    EXPORTED static void RemoveShadow(ParallelShadow* shadow);
    static const std::vector<ParallelShadow*>& All();

    void Setup(uint32_t flags, int textureSize);

    // For each picture, once the nodes are where it shows them: finds the ground below them.
    void BeginFrame();
    // Draws the outline; needs a pushed render target.
    void Render();
    void Submit(const CameraNode& camera, RenderQueue& queue);

    // How much sunlight reaches a point, 0 to 1: for grass, on which no shadow is drawn.
    float SunlightAt(const Vector3& point) const;
    // False if no point within the radius is in the shadow.
    bool MayShade(const Vector3& centre, float radius) const;

    Matrix4 lightFrame;                    // its third row is the way the light goes
    MeshNode* caster = nullptr;            // none: no shadow
    std::array<MeshNode*, 4> extraNodes{}; // wheels, for example
    const bool* isActive = nullptr;        // when given, there is a shadow only while it is set
    Material* blobMaterial = nullptr;
    uint32_t queryMask = CollideMapped;

private:
    // A part of the ground, drawn with the texture that lies on it.
    struct Receiver
    {
        Surface surface;
        std::vector<SpriteVertex> vertices;
        // m above the ground, so that it does not hide its shadow. With more, the shadow on ground that
        // lies under other ground would come through, and be twice as dark where they meet.
        float lift = 0.0015f;

        void Add(const Vector3& point, uint32_t colour, const Vector2& uv);
        void Finish(Material& material);
    };

    void GatherProjected(const Track& track);
    void GatherBlob(const Track& track);
    void FindReceiverCentre();
    void DrawNode(RenderDevice& device, const MeshNode& node) const;

    uint32_t flags_ = 0;
    TextureRef texture_;
    Material shadowMaterial_, casterMaterial_;
    std::array<Receiver, 2> receivers_; // of the projected shadow and of the simple one
    Vector3 receiverCentre_;
    Matrix4 lightCamera_;
    float halfWidth_ = 0.0f, halfHeight_ = 0.0f; // of what the light's camera sees
};
