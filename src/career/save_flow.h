#pragma once

#include "career/save_game_info.h"
#include "career/system_data_operation.h"
#include "script/script_binding.h"

#include <array>

// Loads and saves careers, options and high scores for the menus, one operation at a time, one step per
// frame. Slots count from 0.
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

    // Runs one step; returns false once idle.
    bool Update();

    void BeginGetSaveInfo();
    // Posts EVENT_SAVEFLOW_LOADPLAYERPROFILE_END when done, successful or not.
    void BeginLoadProfile(int slot);
    // Posts EVENT_SAVEFLOW_SAVEPLAYERPROFILE_END when done; a race waits for it.
    void BeginSaveProfile(int slot);
    void BeginLoadOptions();
    void BeginSaveOptions();
    void BeginCheckDevice();

    // Where the career is autosaved: its own slot, else the lowest free one, else kNoSlot.
    int GetAutosaveSlot() const;

    CareerFiles files;
    SystemDataOperation systemData{files}; // independent of the operations here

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
    bool waiting_ = false; // the device gets one frame to respond
    int slot_ = 0;
    Result result_ = SAVEFLOW_OK;
    bool infoValid_ = false;
    std::array<SaveGameInfo, 8> infos_;
    ScriptBinding scripts_{[this](ScriptState& scripts) { BindToScripts(scripts); }};
};
