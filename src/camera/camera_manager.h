#pragma once

#include "camera/camera_settings.h"
#include "camera/game_camera.h"

#include <deque>
#include <map>
#include <optional>
#include <string>

struct GameEvent;
class Track;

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
    bool ShowsTrackCamera() const { return showsTrack_; }
    GameCamera& Active() { return showsTrack_ ? static_cast<GameCamera&>(trackCamera) : playerCamera; }
    // Both cameras choose anew, as after a restart.
    void Reset();
    void Update(float step);

    PlayerCamera playerCamera;
    TrackCamera trackCamera;

private:
    bool showsTrack_ = false;
};

// The cameras of a race: a set for each car, those along the track, those for drivers who fly,
// and an entry for each view.
class CameraManager
{
public:
    CameraManager();
    ~CameraManager();

    void CreatePlayerCameras(int count);
    int GetNumViews() const { return static_cast<int>(entries_.size()); }
    CameraEntry& GetEntry(int view) { return entries_[view]; }
    CameraEntry* FindEntry(const Player& player); // null for a player whom no view shows
    // The one through which a view is seen; null for a view without cameras.
    GameCamera* GetActiveCamera(int view);

    // While a race loads. The car's folder ends with a slash.
    void LoadCarCameras(const Player& player, const std::string& carFolder);
    void LoadTrackCameras(const Track& track);

    // After each step of the physics, of 10 ms.
    void Update(float step);

    const Track* GetTrack() const { return track_; }
    // The ways of looking at a player's car; null before they are loaded.
    const CameraSet* CarCameras(const Player& player) const;
    const CameraSet& GetTrackCameras() const { return trackCameras_; }
    // Of a driver who was thrown out, who was launched at a goal, and of the goal itself. The
    // rules prepare the goal camera's tracker.
    const CameraRig& GetRagdollCamera() const { return *ragdollCamera_; }
    const CameraRig& GetStuntCamera() const { return *stuntCamera_; }
    const CameraRig& GetGoalCamera() const { return *goalCamera_; }
    CameraRig& GetGoalCamera() { return *goalCamera_; }
    // Of the car of who came in among the first three.
    const CameraRig& GetPodiumCamera() const { return *podiumCamera_; }

    CameraSettings settings;

private:
    static int OnEvent(const GameEvent* event, void* cameras);

    std::optional<CameraSettingsTables> settingsTables_;
    const Track* track_ = nullptr;
    std::map<const Player*, CameraSet> carCameras_;
    CameraSet trackCameras_;
    std::optional<CameraRig> ragdollCamera_, stuntCamera_, goalCamera_, podiumCamera_;
    std::deque<CameraEntry> entries_;
};

void AcquireCameraManager();
void ReleaseCameraManager();
CameraManager* GetCameraManager();
