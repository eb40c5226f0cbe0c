#pragma once

#include "app/loading_progress.h"
#include "core/timer.h"
#include "render/tiled_picture.h"

#include <cstdint>
#include <string>

class LoadingScreenDef;

// A picture with a growing bar, while the game loads. It also keeps the game alive: the window hears
// its messages, and whatever is to go on meanwhile does.
class LoadingScreen : public LoadingProgress
{
public:
    using IdleCallback = void (*)();

    ~LoadingScreen() { Stop(); }

    // Shows the definition, on its own background unless another one is named.
    void Start(int stages, LoadingScreenDef& look, const std::string& background, IdleCallback idle);
    void Advance(float share = 0.0f) override;
    void NextStage() override;
    void Tick(); // in long loops and while files are read
    void Stop();

private:
    void Draw();

    LoadingScreenDef* look_ = nullptr; // null until it starts
    TiledPicture background_;
    IdleCallback idle_ = nullptr;
    Timer timer_;
    uint32_t nextTick_ = 0, nextPicture_ = 0; // ms
    int stages_ = 1, stage_ = 0;
    float progress_ = 0.0f; // of the stage
    float shown_ = 0.0f;    // of the whole load, in the last picture
    bool busy_ = false;
};

// The part of the bar that a stage has: a quarter for the first and the last of many.
struct LoadingStage
{
    float start, weight;
};
LoadingStage GetLoadingStage(int stage, int stages);

void AcquireLoadingScreen();
void ReleaseLoadingScreen();
LoadingScreen* GetLoadingScreen(); // null when nothing is being loaded
