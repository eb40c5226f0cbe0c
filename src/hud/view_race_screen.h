#pragma once

#include "hud/in_game_screen.h"

// Lets a player who has finished an online race watch the others: next or previous car, from behind or from
// the trackside.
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
    bool fromTrack_ = true; // the view chosen last time
};
