#include "frontend/loading_screen.h"

#include "app/application_window.h"
#include "core/file.h"
#include "core/use_counted.h"
#include "frontend/loading_screen_def.h"
#include "frontend/menu_background.h"
#include "render/render_device.h"

#include <algorithm>

namespace
{
constexpr uint32_t kTickMs = 40; // loaders may report as often as they like
constexpr uint32_t kMostMs = 250, kPatience = 6;

UseCounted<LoadingScreen> loadingScreen;

void OnFileWait()
{
    GetLoadingScreen()->Tick();
}
} // namespace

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

LoadingStage GetLoadingStage(int stage, int stages)
{
    constexpr float kEnds = 0.25f;
    if (stages == 2)
        return {0.5f * static_cast<float>(stage), 0.5f};
    if (stage == stages - 1)
        return {1.0f - kEnds, kEnds};
    if (stage == 0)
        return {0.0f, kEnds};
    const float weight = (1.0f - 2 * kEnds) / static_cast<float>(stages - 2);
    return {kEnds + weight * static_cast<float>(stage - 1), weight};
}

void LoadingScreen::Start(int stages, LoadingScreenDef& look, const std::string& background,
                          IdleCallback idle)
{
    Stop();
    stages_ = std::max(stages, 1);
    stage_ = 0;
    progress_ = shown_ = 0.0f;
    idle_ = idle;
    background_.Load(MenuBackground::ForScreen(background.empty() ? look.background : background));
    look.LoadImages();
    look_ = &look;
    timer_.Reset();
    nextTick_ = nextFrame_ = 0;
    KCORE::SetIoWaitCallback(OnFileWait);
}

void LoadingScreen::Stop()
{
    if (!look_)
        return;
    KCORE::SetIoWaitCallback(nullptr);
    background_.Release();
    look_->ReleaseImages();
    look_ = nullptr;
}

void LoadingScreen::Advance(float share)
{
    progress_ += share;
    Tick();
}

void LoadingScreen::NextStage()
{
    progress_ = 1.0f;
    const bool isLast = stage_ + 1 >= stages_;
    if (isLast) // always draw the full bar
        nextTick_ = nextFrame_ = 0;
    Tick();
    if (isLast)
        return;
    ++stage_;
    progress_ = 0.0f;
}

// The idle callback may read files, and reading calls this again.
void LoadingScreen::Tick()
{
    timer_.Tick();
    if (!look_ || busy_ || timer_.TotalMs() < nextTick_)
        return;
    busy_ = true;
    nextTick_ = timer_.TotalMs() + kTickMs;
    // Desktops treat a window that does not respond as hung. This also notices when the player closes it.
    GetAppWindow().PumpMessages(false);
    if (timer_.TotalMs() >= nextFrame_)
        Draw();
    if (idle_)
        idle_();
    busy_ = false;
}

void LoadingScreen::Draw()
{
    const LoadingStage stage = GetLoadingStage(stage_, stages_);
    shown_ = stage.start + stage.weight * std::min(progress_, 1.0f);
    const uint32_t began = timer_.TotalMs();
    RenderDevice& device = *GetRenderDevice();
    if (device.active && device.BeginScene(device.sceneTime))
    {
        background_.Draw(1.0f);
        look_->Draw(began, shown_);
        device.EndScene();
        device.Present();
    }
    // If drawing is slow, loading matters more than a smooth bar.
    timer_.Tick();
    nextFrame_ = timer_.TotalMs() + std::clamp((timer_.TotalMs() - began) * kPatience, kTickMs, kMostMs);
}
