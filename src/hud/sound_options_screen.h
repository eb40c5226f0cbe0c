#pragma once

#include "hud/in_game_screen.h"
#include "hud/menu_layout.h"

#include <optional>

// Volume of effects and music, during a pause. Effects are muted then, so a change is only heard once the
// race continues.
class SoundOptionsScreen : public InGameScreen
{
public:
    SoundOptionsScreen();

    void Enter() override;

private:
    void HandleKeys() override;
    void DrawContents(MenuCanvas& canvas, int elapsedMs) override;
    void DrawRow(MenuCanvas& canvas, int row) const;

    int selected_ = 0;

    Vector2 title_;
    MenuColour titleColour_;
    float rowAdvance_ = 0.0f;
    MenuBar labelBar_, valueBar_;
    MenuCell label_, value_;
    Vector2 slider_, sliderSize_, sliderAdjust_;
    MenuColours sliderBack_, sliderFront_;
    std::optional<MappedTable> table_;
};
