#pragma once

#include "app/race_status.h"
#include "race/race_view.h"

#include <memory>
#include <span>
#include <vector>

class Player;

// The running event: its players, its clock and how the screen is divided.
class RaceSession
{
public:
    struct Parameters
    {
        int level = 0;
        int variant = 1;
        int weather = 0;
        int numPlayers = 0;
        bool stunt = false;
    };

    // It is the session that GetRaceSession gives as long as it lives.
    RaceSession(const Parameters& parameters, RaceStatus& status);
    ~RaceSession();
    RaceSession(const RaceSession&) = delete;
    RaceSession& operator=(const RaceSession&) = delete;

    // For 1 to 4 local players.
    void SetViewportLayout(int views, int screenWidth, int screenHeight);
    std::span<RaceView> Views() { return {views_, views_ + numViews_}; }

    // One with a view takes the next part of the screen.
    void AddPlayer(std::unique_ptr<Player> player, bool hasView);
    int GetNumPlayers() const { return static_cast<int>(players_.size()); }
    Player* GetPlayer(int i) const { return players_[i].get(); }
    std::span<const std::unique_ptr<Player>> Players() const { return players_; }
    int GetNumLocalPlayers() const { return static_cast<int>(localPlayers_.size()); }
    Player* GetLocalPlayer(int i) const { return localPlayers_[i]; }

    const Parameters parameters;
    RaceStatus& status; // the session moves its clock

private:
    RaceView views_[4];
    int numViews_ = 0;
    std::vector<std::unique_ptr<Player>> players_;
    std::vector<Player*> localPlayers_;
};

// The session of the running race, or null.
RaceSession* GetRaceSession();
