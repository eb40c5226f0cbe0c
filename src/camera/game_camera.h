#pragma once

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

    // The rig that it looks through, or null.
    const CameraRig* GetDefinition() const { return instance_ ? &*instance_ : nullptr; }
    void SetDefinition(const CameraRig* rig);
    void SetPlayer(Player* newPlayer);

    CameraNode node;
    Player* player = nullptr;
    bool active = false; // only then it moves

protected:
    const CameraManager& cameras_;

private:
    const CameraRig* definition_ = nullptr; // in its set
    std::optional<CameraRig> instance_;
};

// Shows the camera that the player picked, and his driver while he flies.
class PlayerCamera : public GameCamera
{
public:
    using GameCamera::GameCamera;

    // From the next step on; the last one for an index beyond the car's set.
    void SelectCamera(int index) { index_ = index; }
    void NextCamera();
    int GetIndex() const { return index_; }

    bool showsThrownDriver = true; // the player's wish

private:
    int index_ = 0;
};

// Shows the car as television would: through the cameras that stand along the track.
class TrackCamera : public GameCamera
{
public:
    using GameCamera::GameCamera;
};
