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

// All that stands over the pictures of a race: a display for each local player, the map between
// split views, what flies off them, the countdown and "FINISH". Players and rules do not know them.
class RaceDisplays
{
public:
    // Once the track and the cars are loaded. The stage's path chooses its map.
    RaceDisplays(RaceSession& session, GameMode& mode, TextEffectList& effects, const std::string& stagePath);
    ~RaceDisplays();

    void Restart();
    void OnEvent(const GameEvent& event); // of any player
    void Update();                        // once a frame; also asks for the players' keys
    void Draw();                          // over the finished picture

    PlayerHud* Find(int player); // from 1; null for who has none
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
    // What a racer's view shows when his race is over.
    struct Ending
    {
        int32_t since;       // race clock
        int podiumPlace = 0; // 0: he is not on it
    };
    std::array<Ending, kMaxPlayers> endings_{};
    // Whether a player's camera did not follow his thrown driver, to tell a change.
    std::array<bool, kMaxPlayers> hidDriver_{};
    int stuntMessage_ = 0; // the last one that was shown
};
