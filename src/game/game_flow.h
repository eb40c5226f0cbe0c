#pragma once

#include "app/overlay_list.h"
#include "app/race_records.h"
#include "app/race_status.h"
#include "career/player_profile.h"
#include "career/save_flow.h"
#include "core/exported.h"
#include "frontend/loading_screen_list.h"
#include "frontend/menu_memory.h"
#include "game/career_progress.h"
#include "game/controller_watch.h"
#include "game/frame_capture.h"
#include "game/frame_timer.h"
#include "game/game_flow_scripts.h"
#include "game/music_panel.h"
#include "game/screen_fade.h"
#include "race/levels.h"
#include "race/race_event.h"
#include "replay/replay_file.h"
#include "script/script_binding.h"

#include <memory>
#include <string>
#include <vector>

class GUI;
class RaceState;
class ScriptEventInterface;
struct GameEvent;

// The top level of the game: runs the main loop and switches between menus and races on request. The current
// state is asked to close, and the switch happens once it has answered.
class GameFlow
{
public:
    enum State
    {
        STATE_NONE,
        STATE_FRONT_END,
        STATE_RACE,
    };

    GameFlow();
    ~GameFlow();

    // Starts listening to events.
    EXPORTED static void StaticInit(GameFlow* flow);
    EXPORTED static int lua_StartGame(lua_State* state);

    // Returns when the window closes or an event asks to quit.
    void Run();
    // One pass of the loop: advances the game and draws a frame if a step is due.
    void RunPass();

    State GetState() const { return state_; }
    void StartGame(); // leaves the title screen for the first time
    bool IsGameStarted() const { return gameStarted_; }

    // Plays a file from the replay folder in the event it was recorded in. Returns an error message, or
    // nothing.
    std::string LoadReplay(const std::string& name);

    // Restores the cup in progress from the career.
    void ApplyLoadedProfile();

    // Saves everything that would be lost if the game ended now. An event that is decided counts, even if its
    // results are not on show yet. Any other waits, with its cup, until the player returns.
    void KeepProgress();

private:
    // Before the career, whose script may use its constants.
    ScriptBinding scripts_{BindGameToScripts};

public:
    // The next race and its results.
    RaceRecords records;
    LevelLists levels;
    std::unique_ptr<RaceState> race; // only during a race

    // What outlasts a race.
    PlayerProfile profile;
    RecordTable recordTable;
    SaveFlow saveFlow;
    CareerProgress career;

    OverlayList overlays;

private:
    friend struct GameFlowHandlers;

    // Switching states (game_flow.cpp)
    void RequestState(State state);
    void ChangeState();
    void EnterState(State state);
    void LeaveState();
    void EnterFrontEnd();
    void LeaveFrontEnd();
    void ShowLoadingScreen(const RaceEvent& event);
    void EnterRace();
    void LeaveRace();
    void EndDecidedEvent();
    // Enters the results into the career and the high scores.
    void TakeResults();
    void ReadSettingsFiles();
    void ShowFps(bool shown);

    // A pass of the loop (main_loop.cpp)
    bool FollowWindow();
    void Update();
    void Draw();
    void DrawOverlays();
    void FollowTouchedDevice();
    void CheckControllers();
    std::vector<int> GetNeededControllers() const;
    void CheckGlobalKeys();
    void CheckPauseButton();
    Material* GetMaterial(); // for plain 2D drawing in the current state

    State state_ = STATE_NONE;
    State pendingState_ = STATE_NONE; // the next state
    bool closing_ = false;            // the current state was asked to close
    bool quit_ = false;
    bool gameStarted_ = false;

    FrameTimer frameTimer_;
    uint32_t gameTimeMs_ = 0;
    uint32_t frameTimeMs_ = 0; // interpolated between two steps
    bool windowAway_ = false;

    // A replay to be shown next, in its own event.
    struct Showing
    {
        ReplayFile replay;
        RaceEvent event;
        PostRace results; // unused, but the race writes them
    };
    std::unique_ptr<Showing> showing_;

    MenuMemory menuMemory_;
    LoadingScreenList loadingScreens_;
    std::unique_ptr<GUI> gui_;
    std::unique_ptr<ScriptEventInterface> scriptEvents_;
    bool restartAfterFade_ = false;
    std::vector<int> friendsControllers_; // by player; whoever misses a race keeps theirs

    ScreenFade fade_;
    FrameCapture capture_;
    ControllerWatch controllerWatch_;
    MusicPanel musicPanel_;
    int musicTitleTimer_ = 0; // the panel appears a little after the music starts
    int fpsOverlay_ = 0;
    bool showFps_ = false;
};

// Null until start-up has acquired it.
void AcquireGameFlow();
void ReleaseGameFlow();
GameFlow* GetGameFlow();
