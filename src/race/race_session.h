#pragma once

#include "app/race_status.h"
#include "physics/physics_world.h"
#include "race/catch_up.h"
#include "race/damage_queue.h"
#include "race/race_view.h"
#include "replay/race_recorder.h"
#include "vehicle/player_settings.h"
#include "world/track_paths.h"

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

class GameMode;
class LoadingProgress;
class Player;
class RaceTrack;
struct GameEvent;

// The running event: its track and players, its clock, and the order in which everything moves.
class RaceSession
{
public:
    struct Parameters
    {
        TrackPaths paths; // without a stage there are no cars
        int weather = 1;
        int aiHandicapLevel = 1; // how computer drivers wait and catch up, from 1
    };

    // It is the session that GetRaceSession gives as long as it lives. It moves the status's clock.
    // Without a mode nobody keeps score.
    RaceSession(Parameters parameters, RaceStatus& status, GameMode* mode = nullptr);
    ~RaceSession();
    RaceSession(const RaceSession&) = delete;
    RaceSession& operator=(const RaceSession&) = delete;

    // For 1 to 4 local players.
    void SetViewportLayout(int views, int screenWidth, int screenHeight);
    std::span<RaceView> Views() { return {views_.data(), static_cast<size_t>(numViews_)}; }

    // One with a view takes the next part of the screen.
    void AddPlayer(std::unique_ptr<Player> player, bool hasView);
    // Everybody, whether it is his turn or not.
    std::span<const std::unique_ptr<Player>> Players() const { return players_; }

    // Track, road and cars. The screen may be null.
    void Load(LoadingProgress* progress);
    RaceTrack* GetTrack() const { return track_.get(); } // null before

    // Who takes part: all, or the one whose turn it is. Walk players only through these.
    int GetNumPlayers() const { return static_cast<int>(active_.size()); }
    Player* GetPlayer(int i) const { return active_[i]; }
    int GetNumLocalPlayers() const { return static_cast<int>(activeLocal_.size()); }
    Player* GetLocalPlayer(int i) const { return activeLocal_[i]; }
    // From now on only this player; 0 for nobody until the next turn.
    void SetViewPlayer(int index);
    // The human by whom the computer's drivers are measured: the first who still drives. Null without one.
    Player* GetReferencePlayer() const { return reference_; }
    const GameMode* GetMode() const { return mode_; }

    // Once a frame, in game time.
    void Update(int frameMs);
    void OnEvent(const GameEvent& event); // of a race

    // Once a picture, when its cameras are set: places the ears, and lets all cars be heard.
    void UpdateAudio(int frameMs);
    void ResetSounds(); // all begin anew, from silence

    void Restart(); // back to the grid
    void Start();   // a recording has no countdown

    RaceStatus& status;
    PhysicsWorld world;
    RaceRecorder recorder; // of every run

private:
    // What a run of the event changes, beside the clock
    struct Run
    {
        int frames = 0;
        bool mayStart = false;
        bool started = false;  // the clock runs
        bool launched = false; // the cars were let go
        bool over = false;
        std::array<Vector3, kMaxPlayers> grid{};
    };

    struct Ears
    {
        Matrix4 pose;
        Vector3 velocity;
    };

    void LoadCars(LoadingProgress* progress);
    void LoadSounds(Player& player);
    Ears FindEars() const;
    float CountNearbyCars(const Vector3& listener) const;
    void PlaceOnGrid(Player& player);
    void HoldGrid();
    void ChooseReference();
    void Simulate(int32_t clock, int frameMs);
    void Step(int32_t clock);
    void LetGo();
    void RepeatReplay();

    const Parameters parameters_;
    GameMode* const mode_;
    std::optional<PlayerSettingsTables> playerSettings_;
    std::unique_ptr<RaceTrack> track_;
    std::vector<std::unique_ptr<Player>> players_;
    std::vector<Player*> localPlayers_, active_, activeLocal_;
    std::vector<Player*> driving_; // whose cars are in the world, in this frame
    Player* reference_ = nullptr;
    std::array<RaceView, 4> views_;
    int numViews_ = 0;
    CatchUp catchUp_;
    DamageQueue damageQueue_;
    Run run_;
};

// The session of the running race, or null.
RaceSession* GetRaceSession();
