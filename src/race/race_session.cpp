#include "race/race_session.h"

#include "vehicle/player.h"

namespace
{
RaceSession* currentSession = nullptr;
}

RaceSession* GetRaceSession()
{
    return currentSession;
}

RaceSession::RaceSession(const Parameters& parameters, RaceStatus& status)
    : parameters(parameters), status(status)
{
    currentSession = this;
}

RaceSession::~RaceSession()
{
    currentSession = nullptr;
}

void RaceSession::SetViewportLayout(int views, int screenWidth, int screenHeight)
{
    const int halfWidth = screenWidth / 2, halfHeight = screenHeight / 2;
    numViews_ = views;
    for (int i = 0; i < views; ++i)
    {
        RaceView& view = views_[i];
        if (views == 1)
            view = {0, 0, screenWidth, screenHeight};
        else if (views == 2)
            view = {0, i * halfHeight, screenWidth, halfHeight};
        else // three players leave the fourth quarter empty
            view = {i % 2 * halfWidth, i / 2 * halfHeight, halfWidth, halfHeight};
    }
}

void RaceSession::AddPlayer(std::unique_ptr<Player> added, bool hasView)
{
    Player* player = added.get();
    players_.push_back(std::move(added));
    if (!hasView)
        return;
    player->viewSlot = GetNumLocalPlayers();
    localPlayers_.push_back(player);
    if (player->viewSlot < numViews_)
        views_[player->viewSlot].player = player;
}
