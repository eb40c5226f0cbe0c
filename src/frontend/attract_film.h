#pragma once

#include "frontend/avi_player.h"

#include <string>

// The file for this edition of the game: "data/video/credits" names several.
std::string FilmFile(const std::string& name);

// Plays a film over everything until it ends or the player skips it. The title music stops meanwhile.
void PlayFilm(const std::string& name, bool isMusicWanted = true);

// The film that the first screen plays when nobody touches a key. Any key ends it and does nothing else: its
// owner must ignore the keys while it runs.
class AttractFilm
{
public:
    void Start();
    void End(); // also posts EVENT_MENU_ATTRACT_END
    bool IsRunning() const { return isRunning_; }
    void Update();
    void Draw();

private:
    AviPlayer film_;
    bool isRunning_ = false;
};
