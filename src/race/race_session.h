#pragma once

#include <cstdint>
#include <span>
#include <vector>

class Player;

// A part of the screen, in pixels, and whom it shows.
struct RaceViewport
{
    int x = 0, y = 0, width = 0, height = 0;
    Player* player = nullptr;
};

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

    explicit RaceSession(const Parameters& parameters) : parameters(parameters) {}

    // For 1 to 4 local players.
    void SetViewportLayout(int views, int screenWidth, int screenHeight);
    std::span<const RaceViewport> Viewports() const { return {viewports_, viewports_ + numViews_}; }

    // Players belong to the game flow. One with a view takes the next part of the screen.
    void AddPlayer(Player* player, bool hasView);
    int GetNumPlayers() const { return static_cast<int>(players_.size()); }
    Player* GetPlayer(int i) const { return players_[i]; }
    int GetNumLocalPlayers() const { return static_cast<int>(localPlayers_.size()); }
    Player* GetLocalPlayer(int i) const { return localPlayers_[i]; }

    const Parameters parameters;
    int32_t raceClock = -3000; // milliseconds; below 0 during the countdown
    bool paused = false;

private:
    RaceViewport viewports_[4];
    int numViews_ = 0;
    std::vector<Player*> players_;
    std::vector<Player*> localPlayers_;
};

// The session of the running race, or null.
RaceSession* GetRaceSession();
void SetRaceSession(RaceSession* session);
