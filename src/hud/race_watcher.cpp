#include "hud/race_watcher.h"

#include "camera/camera_manager.h"
#include "vehicle/player.h"

#include <algorithm>

void ShowNextCamera(CameraEntry& view)
{
    PlayerCamera& own = view.playerCamera;
    if (view.ShowsTrackCamera())
    {
        view.ShowTrackCamera(false);
        own.SelectCamera(0);
        return;
    }
    own.NextCamera();
    if (own.GetIndex() == 0)
        view.ShowTrackCamera(true);
}

void ShowNextPlayer(CameraEntry& view, std::span<const std::unique_ptr<Player>> players, int step,
                    const std::function<bool(const Player&)>& maySee)
{
    const int count = static_cast<int>(players.size());
    const auto watched = std::ranges::find(players, view.GetPlayer(), &std::unique_ptr<Player>::get);
    const int from = static_cast<int>(watched - players.begin());
    for (int i = 1; i < count; ++i)
    {
        Player& next = *players[(from + i * step + i * count) % count];
        if (!maySee || maySee(next))
            return view.SetPlayer(&next);
    }
}
