#pragma once

#include "frontend/avi_player.h"

#include <string>

// A film of the menus: "data/video/credits" is a file for each edition of the game.
std::string FilmFile(const std::string& name);

// Plays a film over everything until it ends or somebody skips it. The title music stops for it.
void PlayFilm(const std::string& name, bool isMusicWanted = true);

// What the first screen plays when nobody touches a key. Any key ends it, and does nothing else: whoever
// owns this hears no keys while it runs.
class AttractFilm
{
public:
    void Start();
    void End(); // also tells everybody that it is over
    bool IsRunning() const { return isRunning_; }
    void Update();
    void Draw();

private:
    AviPlayer film_;
    bool isRunning_ = false;
};
