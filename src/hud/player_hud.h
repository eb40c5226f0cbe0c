#pragma once

#include "core/mapped_property.h"
#include "hud/banners.h"
#include "hud/bonus_popup.h"
#include "hud/crash_bonuses.h"
#include "hud/damage_display.h"
#include "hud/gauges.h"
#include "hud/player_list.h"
#include "ui/screen_canvas.h"

#include <string>
#include <string_view>

class CameraNode;
class HudParticles;
class Minimap;
struct GameEvent;
struct HudAssets;
struct HudFrame;
struct HudRace;

// Of a view: how far displays stay from its edge, and what has no other owner.
struct PlayerHudLook
{
    PlayerHudLook();

    int viewportPadding = 0;

    // From the corner of a derby's instruments
    Vector2 derbyMeterOffset;
    Vector2 derbyDamageOffset;
    Vector2 derbyNitroOffset;
    Vector2 derbySpeedOffset;
    Vector2 derbyBGOffset;

    // From the middle of a screen of 640 units
    Vector2 stuntTutorialHeaderPos, noticePos;

private:
    MappedTable table_;
};

// Everything that a local racer has over his picture. It only reads: events and a few calls tell it
// what happened, and HudRace how things stand.
class PlayerHud
{
public:
    // `player` is his number, from 1.
    PlayerHud(int player, const HudAssets& assets, TextEffectList& effects, HudParticles& particles,
              Minimap* map);

    void Reset(const HudRace& race);                           // at every start
    void OnEvent(const GameEvent& event, const HudRace& race); // of this player
    void Draw(const HudRace& race, const ScreenPart& part, const CameraNode* camera);

    // Between the bars, for a moment. Numbers are large.
    void ShowMessage(std::u16string_view title, std::u16string_view text, bool isNumber = true,
                     float scale = 1.0f);
    // Nothing more is shown there until the next start.
    void LockMessages() { banners_.isLocked = true; }
    void SetCenterText(std::u16string_view text); // "" takes it away
    void ShowWaitForOthers();
    void ToggleList() { list_.isOpen = !list_.isOpen; }

    const int player;
    bool isShown = true;   // menus take it away
    bool viewRace = false; // he has finished and watches the others

private:
    // A text in the middle of the screen.
    struct Notice
    {
        std::u16string text;
        int shownMs = 0;
        bool isShown = false;

        void Show(std::u16string_view newText) { *this = {std::u16string(newText), 0, true}; }
    };

    void DrawNotices(const HudFrame& frame);
    static void DrawInMiddle(const HudFrame& frame, const Vector2& place, std::u16string_view text,
                             float width);
    void DrawInstruments(const HudFrame& frame);
    void DrawDerbyMeter(const HudFrame& frame, Vector2 place);
    void DrawMap(const HudFrame& frame);
    void DrawDarkness(const ScreenPart& part, float darkness) const;
    void DrawDisplays(const HudFrame& frame);
    void DrawList(const HudFrame& frame);
    void FindHits(const HudFrame& frame);

    const HudAssets& assets_;
    HudParticles& particles_;
    Minimap* map_;

    Gauges gauges_;
    DamageDisplay damage_;
    CrashBonuses bonuses_;
    BonusPopup popup_;
    Banners banners_;
    PlayerList list_;
    Notice centre_, wait_;
    int32_t lastDraw_ = 0; // race clock
};
