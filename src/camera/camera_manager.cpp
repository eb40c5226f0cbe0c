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
