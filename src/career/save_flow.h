#pragma once

#include "career/save_game_info.h"
#include "career/system_data_operation.h"
#include "script/script_binding.h"

#include <array>

// Loads and stores careers, options and high scores for the menus, one operation at
// a time, a step in each frame. Slots count from 0.
class SaveFlow
{
public:
    enum Operation
    {
        SAVEFLOW_NONE = 0,
        SAVEFLOW_GETSAVEINFO = 1,
        SAVEFLOW_SAVEPLAYERPROFILE = 2,
        SAVEFLOW_LOADPLAYERPROFILE = 3,
        SAVEFLOW_LOADOPTIONS = 4,
        SAVEFLOW_SAVEOPTIONS = 5,
        SAVEFLOW_CHECKSAVEDEVICE = 6,
    };
    enum Result
    {
        SAVEFLOW_OK = 0,
        SAVEFLOW_ERROR = 1,
        SAVEFLOW_USER_BACK = 2, // nothing was loaded
    };
    static constexpr int kNoSlot = -1;

    SaveFlow(PlayerProfile& profile, RecordTable& records) : files(profile, records) {}

    // One step; false when no operation goes on.
    bool Update();

    void BeginGetSaveInfo();
    // Ends with EVENT_SAVEFLOW_LOADPLAYERPROFILE_END, whatever comes out of it.
    void BeginLoadProfile(int slot);
    // Ends with EVENT_SAVEFLOW_SAVEPLAYERPROFILE_END: a race waits for it.
    void BeginSaveProfile(int slot);
    void BeginLoadOptions();
    void BeginSaveOptions();
    void BeginCheckDevice();

    // Where the career saves itself: its own slot, else the lowest free one, else kNoSlot.
    int GetAutosaveSlot() const;

    CareerFiles files;
    SystemDataOperation systemData{files}; // does without all of this

private:
    friend struct SaveScripts;

    void BindToScripts(ScriptState& scripts);
    void FinishCareerOperation();
    void Begin(Operation operation, int slot = kNoSlot);
    Result Run(Operation operation);
    Result LoadProfile();
    Result SaveProfile();
    Result LoadOptions();
    Result SaveOptions();
    void RefreshSaveGameInfo();

    Operation operation_ = SAVEFLOW_NONE;
    bool waiting_ = false; // the device gets a frame to answer
    int slot_ = 0;
    Result result_ = SAVEFLOW_OK;
    bool infoValid_ = false;
    std::array<SaveGameInfo, 8> infos_;
    ScriptBinding scripts_{[this](ScriptState& scripts) { BindToScripts(scripts); }};
};
