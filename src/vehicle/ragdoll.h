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

// A driver: seated, in a pose that follows the steering, or thrown out, as a ragdoll of eleven bodies.
class Ragdoll
{
public:
    Ragdoll() = default;
    ~Ragdoll();
    Ragdoll(const Ragdoll&) = delete;
    Ragdoll& operator=(const Ragdoll&) = delete;

    // Once each, before anything else.
    void Build(const std::string& definitionFile);
    void LoadModel(const std::string& modelFile, const std::string& textureFolder,
                   const std::string& skinTexture);

    // Seats the driver there, steering from -1 (left) to 1. Does nothing without an animation.
    void SetModelMatrix(const Matrix4& place, float steering);

    // Thrown out: first one of the definition's poses, at rest, then the physics.
    void SetRandomPose(const Matrix4& place);
    void SetPhysicsEnabled(bool on);
    // Stops simulating a driver who lies still, until something touches them.
    void SetSleepWhenResting();

    void SetBodyTag(int ownerId); // bodies with the same owner do not collide
    // Records what the bodies touch: only the ground, or objects too, with contacts then in world space.
    void SetContactRecords(ContactArray* records, bool withThings);
    bool OverlapsBody(const RigidBody& body) const;
    // Reflections, if the device has the shaders for them.
    void SetEnvironmentMap(Texture* map);

    RigidBody& Body(RagdollSegment segment) { return segments_[segment].body; }
    MeshNode& Node() { return skin_->node; }

    std::shared_ptr<const SkeletalAnimation> animation; // the seated pose
    GroundLightRecord groundLight;                      // light at the driver's position
    Texture* shadowTexture = nullptr;
    bool isOut = false; // of the car; only SetPhysicsEnabled changes it

    static float gravity; // m/s², for all ragdolls

private:
    struct Segment
    {
        Ragdoll* ragdoll = nullptr;
        RigidBody body;
        BodyShape shape;
        Vector3 restingPlace; // where the driver came to rest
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
    PhysicsWorld* world_ = nullptr; // while thrown out
    int stillSteps_ = 0;
    Vector3 aboutPlace_; // the driver has stayed around here for aboutSteps_
    int aboutSteps_ = 0;
    int neighbours_ = 0; // bodies nearby, including the driver's own
    bool sleepsWhenResting_ = false;
    std::unique_ptr<SkinInstance> skin_;
    RagdollMatrices skinMatrices_; // by bone number
};
