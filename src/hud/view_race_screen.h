#pragma once

#include "hud/in_game_screen.h"

// Who has finished an online race watches the others: the next or the previous car, from behind it
// or from the track.
class ViewRaceScreen : public InGameScreen
{
public:
    explicit ViewRaceScreen(const MenuRace& race);

    void Enter() override;

private:
    void HandleKeys() override;
    void DrawContents(MenuCanvas& canvas, int elapsedMs) override;

    const MenuRace& race_;
    SpriteSheet *plate_ = nullptr, *plateEnd_ = nullptr, *helpBar_ = nullptr;
    bool fromTrack_ = true; // how he looked at last
};
