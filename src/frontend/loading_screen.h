#pragma once

// Keeps the game alive while it loads: the idle callback runs whenever files are
// read and whenever a stage is done.
class LoadingScreen
{
public:
    using IdleCallback = void (*)();

    ~LoadingScreen() { Stop(); }
    void Start(IdleCallback idle);
    void Advance(float share = 0.0f); // of what is being loaded
    void Stop();

private:
    IdleCallback idle_ = nullptr;
};

void AcquireLoadingScreen();
void ReleaseLoadingScreen();
LoadingScreen* GetLoadingScreen(); // null when nothing is being loaded
