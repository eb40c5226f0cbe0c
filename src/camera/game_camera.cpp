#include "camera/game_camera.h"

#include "camera/camera_manager.h"

void GameCamera::SetDefinition(const CameraRig* rig)
{
    if (rig == definition_)
        return;
    definition_ = rig;
    instance_.reset();
    if (rig)
        instance_ = *rig;
}

void GameCamera::SetPlayer(Player* newPlayer)
{
    if (newPlayer == player)
        return;
    player = newPlayer;
    SetDefinition(nullptr);
}

void PlayerCamera::NextCamera()
{
    const CameraSet* set = player ? cameras_.CarCameras(*player) : nullptr;
    index_ = set && index_ + 1 < static_cast<int>(set->size()) ? index_ + 1 : 0;
}
