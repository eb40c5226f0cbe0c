#include "camera/camera_manager.h"

#include "core/use_counted.h"

namespace
{
UseCounted<CameraManager> cameraManager;
}

void AcquireCameraManager()
{
    cameraManager.Acquire();
}

void ReleaseCameraManager()
{
    cameraManager.Release();
}

CameraManager* GetCameraManager()
{
    return cameraManager.Get();
}

GameCamera* CameraManager::GetActiveCamera(int view) const
{
    return view < static_cast<int>(entries_.size()) ? entries_[view].active : nullptr;
}
