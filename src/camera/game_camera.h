#pragma once

#include "camera/camera_context.h"
#include "camera/camera_rig.h"
#include "render/camera_node.h"

#include <optional>

class CameraManager;
class Player;

// Follows a player and looks through a rig of its own, a copy of one out of a set.
class GameCamera
{
public:
    explicit GameCamera(const CameraManager& cameras) : cameras_(cameras) {}
    virtual ~GameCamera() = default;

    // One step of 10 ms. A camera that is not active chooses its rig, but does not move.
    virtual void Update(float step, const CameraSubject& subject) = 0;

    // The rig that it looks through; null before its first step.
    const CameraRig* GetDefinition() const { return instance_ ? &*instance_ : nullptr; }
    CameraRig* GetDefinition() { return instance_ ? &*instance_ : nullptr; }
    // Looks through a copy of the rig, unless it does so already.
    void SetDefinition(const CameraRig& rig, const CameraSubject& subject);
    // Chooses anew in the next step.
    void ClearDefinition();
    void SetPlayer(Player* newPlayer);
    // A hit near the player, in m/s.
    void Kick(float strength, const CameraSubject& subject);

    CameraNode node;
    Player* player = nullptr;
    bool active = false;

protected:
    void Follow(const RigidBody* body) { followed_ = body; }
    void Step(float step, const CameraSubject& subject);

    const CameraManager& cameras_;
    const CameraRig* definition_ = nullptr; // in its set
    const RigidBody* followed_ = nullptr;

private:
    CameraContext ContextOf(const CameraSubject& subject);

    std::optional<CameraRig> instance_;
    int resets_ = 0;
    bool lookedBack_ = false;
};

// Shows the camera that the player picked, his driver while he flies, and at last a place on the podium.
class PlayerCamera : public GameCamera
{
public:
    using GameCamera::GameCamera;

    void Update(float step, const CameraSubject& subject) override;

    // From the next step on; the last one for an index beyond the car's set.
    void SelectCamera(int index);
    void NextCamera();
    int GetIndex() const { return index_; }

    bool showsThrownDriver = true; // the player's wish

private:
    int index_ = 0;
};

// Shows the car as television would: cuts between the cameras that stand along the track.
class TrackCamera : public GameCamera
{
public:
    using GameCamera::GameCamera;

    void Update(float step, const CameraSubject& subject) override;

private:
    void ChooseCamera(bool keepInArea, const CameraSubject& subject);
    void ChooseCarCamera(const CameraSubject& subject);

    float displayTime_ = 0.0f; // seconds since the last cut
};
