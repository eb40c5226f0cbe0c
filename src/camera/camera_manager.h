#pragma once

#include "camera/game_camera.h"

#include <deque>
#include <map>

// The cameras of one view: the player's own and the track's, of which one is shown.
class CameraEntry
{
public:
    explicit CameraEntry(const CameraManager& cameras) : playerCamera(cameras), trackCamera(cameras) {}

    // Whom the view shows. Both cameras follow him.
    void SetPlayer(Player* player);
    Player* GetPlayer() const { return playerCamera.player; }
    // Live pictures come from the player's camera, replays can also be seen from the track.
    void ShowTrackCamera(bool fromTrack);
    GameCamera& Active() { return showsTrack_ ? static_cast<GameCamera&>(trackCamera) : playerCamera; }
    // Both cameras choose anew, as after a restart.
    void Reset();

    PlayerCamera playerCamera;
    TrackCamera trackCamera;

private:
    bool showsTrack_ = false;
};

// The cameras of a race: a set for each car, and an entry for each view.
class CameraManager
{
public:
    void CreatePlayerCameras(int count);
    int GetNumViews() const { return static_cast<int>(entries_.size()); }
    CameraEntry& GetEntry(int view) { return entries_[view]; }
    CameraEntry* FindEntry(const Player& player); // null for a player whom no view shows
    // The one through which a view is seen; null for a view without cameras.
    GameCamera* GetActiveCamera(int view);

    // The ways of looking at a player's car; null before they are loaded.
    const CameraSet* CarCameras(const Player& player) const;

private:
    std::deque<CameraEntry> entries_;
    std::map<const Player*, CameraSet> carCameras_;
};

void AcquireCameraManager();
void ReleaseCameraManager();
CameraManager* GetCameraManager();
