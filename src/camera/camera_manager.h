#pragma once

#include "app/event_manager.h"
#include "camera/camera_settings.h"
#include "camera/game_camera.h"

#include <deque>
#include <map>
#include <optional>
#include <string>

class Track;

// The cameras of one viewport: the player's own and the trackside one. One of them is active.
class CameraEntry
{
public:
    explicit CameraEntry(const CameraManager& cameras) : playerCamera(cameras), trackCamera(cameras) {}

    // The player shown in this viewport; both cameras follow them.
    void SetPlayer(Player* player);
    Player* GetPlayer() const { return playerCamera.player; }
    // The player's camera is for driving; replays can also use the trackside camera.
    void ShowTrackCamera(bool fromTrack);
    bool ShowsTrackCamera() const { return showsTrack_; }
    GameCamera& Active() { return showsTrack_ ? static_cast<GameCamera&>(trackCamera) : playerCamera; }
    // Makes both cameras choose again, as after a restart.
    void Reset();
    void Update(float step);

    PlayerCamera playerCamera;
    TrackCamera trackCamera;

private:
    bool showsTrack_ = false;
};

// All cameras of a race: a set per car, those beside the track, those for thrown drivers, and an entry per
// viewport.
class CameraManager
{
public:
    void CreatePlayerCameras(int count);
    int GetNumViews() const { return static_cast<int>(entries_.size()); }
    CameraEntry& GetEntry(int view) { return entries_[view]; }
    CameraEntry* FindEntry(const Player& player); // null if no viewport shows the player
    // The camera that renders this viewport, or null.
    GameCamera* GetActiveCamera(int view);

    // Called while a race loads. The car's folder ends with a slash.
    void LoadCarCameras(const Player& player, const std::string& carFolder);
    void LoadTrackCameras(const Track& track);

    // After each 10 ms step of the physics.
    void Update(float step);

    const Track* GetTrack() const { return track_; }
    // The cameras a player can switch between; null before they are loaded.
    const CameraSet* CarCameras(const Player& player) const;
    const CameraSet& GetTrackCameras() const { return trackCameras_; }
    // For a driver who was thrown out, one who was launched at a goal, and the goal itself. The rules set up
    // the goal camera's tracker.
    const CameraRig& GetRagdollCamera() const { return *ragdollCamera_; }
    const CameraRig& GetStuntCamera() const { return *stuntCamera_; }
    const CameraRig& GetGoalCamera() const { return *goalCamera_; }
    CameraRig& GetGoalCamera() { return *goalCamera_; }
    // For a car that finished in the top three.
    const CameraRig& GetPodiumCamera() const { return *podiumCamera_; }

    CameraSettings settings;

private:
    static void OnEvent(const GameEvent* event, void* cameras);

    std::optional<CameraSettingsTables> settingsTables_;
    const Track* track_ = nullptr;
    std::map<const Player*, CameraSet> carCameras_, wideCameras_;
    CameraSet trackCameras_;
    CameraSet introCameras_, startCameras_; // stages have them, but no view uses them
    std::optional<CameraRig> ragdollCamera_, stuntCamera_, goalCamera_, podiumCamera_;
    std::deque<CameraEntry> entries_;
    EventListener listener_{OnEvent, EVENTTYPE_MISC | EVENTTYPE_PLAYER, this};
};

void AcquireCameraManager();
void ReleaseCameraManager();
CameraManager* GetCameraManager();
