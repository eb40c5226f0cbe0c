#pragma once

#include "camera/game_camera.h"

#include <vector>

// The cameras of a race, a set for each local player.
class CameraManager
{
public:
    void CreatePlayerCameras(int count) { entries_ = std::vector<CameraEntry>(count); }

    // The one through which a view is seen; null for a view without cameras.
    GameCamera* GetActiveCamera(int view) const;

private:
    std::vector<CameraEntry> entries_;
};

void AcquireCameraManager();
void ReleaseCameraManager();
CameraManager* GetCameraManager();
