#pragma once

#include "physics/joint.h"
#include "physics/rigid_body.h"
#include "render/skeletal_animation.h"
#include "render/skin_model.h"
#include "vehicle/ragdoll_definition.h"
#include "world/ground_light.h"

#include <array>
#include <memory>
#include <string>
#include <vector>

class PhysicsWorld;
class Texture;

// A driver: seated, in a pose that follows the steering, or thrown out, as eleven bodies
// that fall and bend like him.
class Ragdoll
{
public:
    Ragdoll() = default;
    ~Ragdoll();
    Ragdoll(const Ragdoll&) = delete;
    Ragdoll& operator=(const Ragdoll&) = delete;

    // Once each, before all others.
    void Build(const std::string& definitionFile);
    void LoadModel(const std::string& modelFile, const std::string& textureFolder,
                   const std::string& skinTexture);

    // Seated at that place, steering from -1 (left) to 1. Nothing without an animation.
    void SetModelMatrix(const Matrix4& place, float steering);

    // Out of his car: one of the definition's poses at that place, without speed, then the physics.
    void SetRandomPose(const Matrix4& place);
    void SetPhysicsEnabled(bool on);
    // Takes him out of the simulation once he lies still, until something hits him.
    void SetSleepWhenResting();

    void SetBodyTag(int ownerId); // whom he does not collide with
    // What his bodies touch: the ground, or also things, and then in the world's frame.
    void SetContactRecords(ContactArray* records, bool withThings);
    bool OverlapsBody(const RigidBody& body) const;
    // What shines on him, when the device has the shaders for it.
    void SetEnvironmentMap(Texture* map);

    RigidBody& Body(RagdollSegment segment) { return segments_[segment].body; }
    MeshNode& Node() { return skin_->node; }

    std::shared_ptr<const SkeletalAnimation> animation; // how he sits
    GroundLightRecord groundLight;                      // where he is, and the light there
    Texture* shadowTexture = nullptr;
    bool isOut = false; // of his car; SetPhysicsEnabled changes it

    static float gravity; // m/s², for all of them

private:
    struct Segment
    {
        Ragdoll* ragdoll = nullptr;
        RigidBody body;
        BodyShape shape;
        Vector3 restingPlace; // where he began to lie still
    };

    void Join(const RagdollDefinition::Constraint& constraint);
    void PlaceModel(const Matrix4& place, const Vector3& position);
    void FollowBodies();
    static bool StaysNear(const Segment& segment);
    bool LiesStill() const;
    void CountStillSteps();
    void Wake();
    void RestWhenStill();
    static void ApplyBodyForces(float stepLength, void* segment);
    static void OnRootMoved(float stepLength, void* segment);
    static void OnBodyWoken(float stepLength, void* segment);

    std::shared_ptr<const RagdollDefinition> definition_;
    std::array<Segment, RAGDOLL_SEGMENTS> segments_;
    std::vector<std::unique_ptr<Joint>> joints_;
    PhysicsWorld* world_ = nullptr; // while he is out
    int stillSteps_ = 0;
    Vector3 aboutPlace_; // where he has been, more or less, for so many steps
    int aboutSteps_ = 0;
    int neighbours_ = 0; // bodies near him, his own among them
    bool sleepsWhenResting_ = false;
    std::unique_ptr<SkinInstance> skin_;
    RagdollMatrices skinMatrices_; // by bone number
};
