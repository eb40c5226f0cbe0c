#pragma once

#include "hud/menu_layout.h"
#include "ui/menu_canvas.h"

#include <array>
#include <cstdint>

class GameMode;
class RaceSession;
struct RaceEvent;

// What the screens over a race can access.
struct MenuRace
{
    RaceSession& session;
    GameMode& mode;
    const RaceEvent& event;

    std::u16string_view NameOf(int record) const;
    bool IsLocal(int record) const;
    // Colour of a table row. Friends on one screen have the colours of their cars.
    uint32_t RowColour(int record, const MenuColours& colours, float opacity) const;
    // The event is decided, or nobody it still matters to is left.
    bool IsOver() const;
};

// A screen over the race that fades in and out. While locked it takes all input: the options below do not
// move, and the pause button does not end the pause.
class InGameScreen
{
public:
    virtual ~InGameScreen() = default;

    virtual void Enter();
    void Leave();
    void StartFadeIn();
    void StartFadeOut();
    void Update();
    void Draw(MenuCanvas& canvas, int elapsedMs);
    bool IsFading() const { return fading_; }

    bool locked = false;

protected:
    virtual void HandleKeys() {} // only while locked
    virtual void DrawContents(MenuCanvas& canvas, int elapsedMs) = 0;

    float opacity_ = 0.0f;
    int shownMs_ = 0;

private:
    void StartFade(float to);

    bool fading_ = false;
    int fadeMs_ = 0;
    float from_ = 0.0f, to_ = 0.0f;
};
