#pragma once

// The cameras of a race, a set for each local player. Races have none yet.
class CameraManager
{
public:
    void CreatePlayerCameras(int /*count*/) {}
};

void AcquireCameraManager();
void ReleaseCameraManager();
CameraManager* GetCameraManager();
