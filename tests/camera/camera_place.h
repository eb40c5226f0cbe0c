#pragma once

#include "camera/camera_context.h"
#include "camera/camera_rig.h"
#include "camera/camera_settings.h"
#include "physics/rigid_body.h"
#include "render/camera_node.h"
#include "world/track.h"
#include "writers/collision_mesh_writer.h"

#include <gtest/gtest.h>

#include <numbers>

constexpr float kCameraStep = 0.01f;
constexpr float kHalfTurn = std::numbers::pi_v<float>;

// The bodies of a car and its driver on flat ground, with everything a rig needs to look at them.
class CameraPlace
{
public:
    CameraPlace()
    {
        for (PhysicsSurface& surface : track.physicsSurfaces)
            surface.collisionMask = CollideBodies | CollideCameras | CollideRays;
        AddQuad({-200, 0, -200}, {-200, 0, 200}, {200, 0, 200}, {200, 0, -200});
        context.node = &node;
        context.followed = context.target = context.car = &car;
        context.driver = &driver;
        context.track = &track;
        context.settings = &settings;
        context.active = true;
        Place(car, {0, 0.42f, 0});
    }

    // Solid from the side where its corners run clockwise.
    void AddQuad(const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& d)
    {
        const auto first = static_cast<uint32_t>(source_.vertices.size());
        for (const Vector3& corner : {a, b, c, d})
            source_.vertices.push_back({corner, {}});
        source_.triangles.push_back({{first, first + 1, first + 2}});
        source_.triangles.push_back({{first, first + 2, first + 3}});
        track.collisionMesh.Read(WriteCollisionMesh(source_), "place");
    }

    static void Place(RigidBody& body, const Vector3& position, float yaw = 0.0f)
    {
        Matrix4 pose;
        MatrixRotationY(pose, yaw);
        pose.SetTranslation(position);
        body.SetPose(pose);
    }

    void Advance(CameraRig& rig, int steps)
    {
        for (int i = 0; i < steps; ++i)
            rig.Update(kCameraStep, context);
    }

    Vector3 Eye() const { return node.local.Translation(); }
    // A point in the camera's frame: right, up and ahead.
    Vector3 Seen(const Vector3& place) const { return TransformDirectionInverse(place - Eye(), node.local); }

    Track track{{"", "", "stage/"}};
    RigidBody car, driver;
    CameraNode node;
    CameraSettings settings;
    CameraContext context;

private:
    CollisionMeshSource source_;
};

// Behind the car, as most people drive.
inline CameraDefinition ChaseCamera()
{
    CameraDefinition camera;
    camera.target = BodyOffsetTarget;
    camera.tracker = TrackerKind::Car;
    camera.stiffness = {0, 0.02f, 0};
    camera.frames = {{.position = {0, 1.4f, -5.8f}, .target = {0, 0.6f, 1.5f}, .fov = 80}};
    return camera;
}

inline CameraRig MakeRig(CameraDefinition definition)
{
    definition.Finish();
    return CameraRig(std::make_shared<const CameraDefinition>(std::move(definition)));
}

inline void ExpectNear(const Vector3& a, const Vector3& b, float tolerance, const char* what = "")
{
    EXPECT_LE(Length(a - b), tolerance)
        << what << ": " << a.x << ", " << a.y << ", " << a.z << " and " << b.x << ", " << b.y << ", " << b.z;
}
