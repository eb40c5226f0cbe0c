#pragma once

#include "app/loading_progress.h"
#include "core/timer.h"
#include "render/tiled_picture.h"

#include <cstdint>
#include <string>

class LoadingScreenDef;

// An image with a progress bar, shown while the game loads. It also keeps the window responsive, and calls
// whatever must keep running.
class LoadingScreen final : public LoadingProgress
{
public:
    using IdleCallback = void (*)();

    ~LoadingScreen() { Stop(); }

    // Shows this definition, with its own background unless another one is given.
    void Start(int stages, LoadingScreenDef& look, const std::string& background, IdleCallback idle);
    void Advance(float share = 0.0f) override;
    void NextStage() override;
    void Tick(); // call it in long loops; file reads do
    void Stop();

private:
    void Draw();

    LoadingScreenDef* look_ = nullptr; // null while nothing loads
    TiledPicture background_;
    IdleCallback idle_ = nullptr;
    Timer timer_;
    uint32_t nextTick_ = 0, nextFrame_ = 0; // ms
    int stages_ = 1, stage_ = 0;
    float progress_ = 0.0f; // within the stage
    float shown_ = 0.0f;    // of the whole load, as last drawn
    bool busy_ = false;
};

// A stage's share of the bar. With more than two stages, the first and the last take a quarter each.
struct LoadingStage
{
    float start, weight;
};
LoadingStage GetLoadingStage(int stage, int stages);

void AcquireLoadingScreen();
void ReleaseLoadingScreen();
LoadingScreen* GetLoadingScreen(); // null before the first acquire
