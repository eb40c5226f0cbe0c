#include "frontend/loading_screen.h"

#include "core/file.h"
#include "core/use_counted.h"

namespace
{
UseCounted<LoadingScreen> loadingScreen;
}

void AcquireLoadingScreen()
{
    loadingScreen.Acquire();
}

void ReleaseLoadingScreen()
{
    loadingScreen.Release();
}

LoadingScreen* GetLoadingScreen()
{
    return loadingScreen.Get();
}

void LoadingScreen::Start(IdleCallback idle)
{
    idle_ = idle;
    KCORE::SetIoWaitCallback(idle);
}

void LoadingScreen::Advance(float)
{
    if (idle_)
        idle_();
}

void LoadingScreen::Stop()
{
    idle_ = nullptr;
    KCORE::SetIoWaitCallback(nullptr);
}
