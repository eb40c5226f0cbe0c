#pragma once

#include "core/maths.h"

#include <array>
#include <memory>
#include <span>

class CameraNode;
class CollisionMesh;
class JointedObject;
class SpriteStrip;
struct Material;
struct PhysicsSurface;

// The ground under falling wires.
struct WireGround
{
    const CollisionMesh* mesh = nullptr;
    const PhysicsSurface* surfaces = nullptr;
};

// A wire between two poles. It hangs still until one of them moves, and falls at one end when that pole
// breaks.
class Wire
{
public:
    static constexpr int kPoints = 16; // between the two ends

    Wire(const Vector3& first, const Vector3& second, const JointedObject& poleA, const JointedObject& poleB);
    void Reset(); // as it was before any pole moved
    // Simulates the wire while a pole moves, and for a while after.
    void Update(float stepLength, const WireGround& ground);

    static void DrawAll(std::span<const std::unique_ptr<Wire>> wires, Material& material,
                        const CameraNode& camera);

    struct End
    {
        const JointedObject* pole;
        Vector3 attachment; // in the pole's frame
        bool isLoose = false;

        Vector3 Position() const;
    };
    End first, second;
    std::array<Vector3, kPoints> points;
    bool IsActive() const { return timer_ > 0.0f; }

private:
    void Settle();
    void Step(float stepLength, const WireGround& ground);
    void LetGo();
    void AddTo(SpriteStrip& ribbons) const;
    void KeepLengths();
    float GroundBelow(const Vector3& point, const WireGround& ground) const;

    std::array<Vector3, kPoints> rest_;
    std::array<Vector3, kPoints> previous_;
    float linkLength_ = 0.0f;
    float timer_ = 0.0f; // s until it stops moving
    Vector3 centre_;
    float radius_ = 0.0f;
};
