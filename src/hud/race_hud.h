#pragma once

#include "hud/hud_assets.h"
#include "hud/hud_particles.h"
#include "hud/hud_race.h"
#include "hud/minimap.h"
#include "hud/player_hud.h"
#include "hud/race_overlays.h"

#include <array>
#include <deque>
#include <string>

class GameMode;
class Player;
class PlayerScore;
class RaceSession;
class TextEffectList;
struct GameEvent;

// Everything drawn over a race: a HUD for each local player, the map between split views, flying debris, the
// countdown and "FINISH". Players and rules know nothing of it.
class RaceHud
{
public:
    // Create it once the track and the cars are loaded. The stage's path selects the map.
    RaceHud(RaceSession& session, GameMode& mode, TextEffectList& effects, const std::string& stagePath);
    ~RaceHud();

    void Restart();
    void OnEvent(const GameEvent& event); // of any player
    void Update();                        // once a frame; also reads the players' keys
    void Draw();                          // on top of the finished frame

    PlayerHud* Find(int player); // from 1; null for players without one
    const ScreenFonts& Fonts() const { return assets_.fonts; }

private:
    void Gather();
    void DrawOverlays();
    std::u16string DescribeWaiting() const;
    void Describe(const Player& player, HudRacer& racer) const;
    void DescribeScore(const PlayerScore& score, HudRacer& racer) const;
    void Announce(int player, int ownPhrase, int othersPhrase);
    void ShowStuntMessage();
    void WatchDriverCamera(PlayerHud& hud, const Player& player);

    RaceSession& session_;
    GameMode& mode_;
    HudAssets assets_;
    HudParticles particles_;
    Minimap map_;
    RaceOverlays overlays_;
    HudRace race_;
    std::deque<PlayerHud> huds_;
    // What a racer's view shows at the end of their race.
    struct Ending
    {
        int32_t since;       // race clock
        int podiumPlace = 0; // 0 if not on it
    };
    std::array<Ending, kMaxPlayers> endings_{};
    // Whether a player's camera ignored their thrown driver, to detect a change.
    std::array<bool, kMaxPlayers> hidDriver_{};
    int stuntMessage_ = 0; // the last one shown
    bool endedEarly_ = false;
};
