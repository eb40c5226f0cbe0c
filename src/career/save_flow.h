#pragma once

#include "career/record_table.h"

#include <array>
#include <cstdint>
#include <string>

class PlayerProfile;
class SaveSlot;
struct lua_State;

// What the load and save menus show of a career.
struct SaveGameInfo
{
    bool exists = false;
    bool valid = false; // it can be loaded
    std::u16string name;
    int difficulty = 0;
    int gender = 0;
    int helmet = 0;
    int suit = 0;
    int money = 0;
    int currentCar = 0;
    int carsUnlocked = 0;
    int carsTotal = 0;
    int cupsCompleted = 0;
    int currentClass = 0;
    int progress = 0; // percent
};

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

    SaveFlow(PlayerProfile& profile, RecordTable& records) : profile_(profile), records_(records) {}
    void BindToScripts(lua_State* state);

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

    Operation GetOperation() const { return operation_; }

private:
    friend struct SaveScripts;

    // The simpler way, which leaves only the last step to the next frame. Scripts see the numbers.
    enum SystemDataState
    {
        SYSTEMDATA_NONE = 0,
        SYSTEMDATA_READING_PLAYER = 1,
        SYSTEMDATA_NOT_READ = 3,
        SYSTEMDATA_WRITING_PLAYER = 4,
        SYSTEMDATA_NOT_WRITTEN = 6,
        SYSTEMDATA_FORMATTING = 7,
        SYSTEMDATA_FORMATTED = 8,
        SYSTEMDATA_WRITING_OPTIONS = 10,
        SYSTEMDATA_LOADED = 16,
        SYSTEMDATA_SAVED = 17,
        SYSTEMDATA_LOAD_FAILED = 18,
        SYSTEMDATA_SAVE_FAILED = 19,
    };

public:
    // The front end calls it in every frame; gives the state.
    int UpdateSystemDataOperation();

private:
    void FinishCareerOperation();
    void Begin(Operation operation, int slot = kNoSlot);
    Result Run(Operation operation);
    Result LoadProfile();
    Result SaveProfile();
    Result LoadOptions();
    Result SaveOptions();

    bool ReadCareer(int slot);
    bool WriteCareer(SaveSlot& slot); // and commits it
    bool ReadHighScores();
    bool WriteHighScores();
    void RefreshSaveGameInfo();
    SaveGameInfo ReadSaveGameInfo(int slot);

    void StartPlayerRead(int slot);
    void StartPlayerWrite(int slot); // kNoSlot takes the first free one

    PlayerProfile& profile_;
    RecordTable& records_;
    Operation operation_ = SAVEFLOW_NONE;
    bool waiting_ = false; // the device gets a frame to answer
    int slot_ = 0;
    Result result_ = SAVEFLOW_OK;
    bool infoValid_ = false;
    int lastSlotUsed_ = 0;
    std::array<SaveGameInfo, 8> infos_;

    int systemDataState_ = SYSTEMDATA_NONE;
    int slotToRead_ = 0;
};
