#pragma once

#include "app/event_manager.h"
#include "career/cup_manager.h"
#include "career/high_scores.h"
#include "career/player_profile.h"
#include "career/record_table.h"
#include "career/save_device.h"
#include "career/save_flow.h"
#include "script/script_host.h"

#include <memory>

// As much of the program as a career needs, from start to exit, with the property database, the class script
// and the saves in the working folder.
class CareerRun
{
public:
    CareerRun()
    {
        AcquireEventManager();
        AcquireHighScoreManager();
        AcquireCupManager();
        AcquireScriptHost();
        GetScriptHost()->Startup();
        SetSaveDevice(&device);
        profile = std::make_unique<PlayerProfile>();
        flow = std::make_unique<SaveFlow>(*profile, records);
    }

    ~CareerRun()
    {
        flow.reset();
        profile.reset();
        SetSaveDevice(nullptr);
        ReleaseScriptHost();
        ReleaseCupManager();
        ReleaseHighScoreManager();
        ReleaseEventManager();
    }

    static ScriptState& Scripts() { return *GetScriptHost()->GetState(); }

    // Runs the save flow until its operation is finished.
    void Finish()
    {
        while (flow->Update())
            ;
    }
    void Save(int slot)
    {
        flow->BeginSaveProfile(slot);
        Finish();
    }
    void Load(int slot)
    {
        flow->BeginLoadProfile(slot);
        Finish();
    }

    SaveDevice device;
    RecordTable records;
    std::unique_ptr<PlayerProfile> profile;
    std::unique_ptr<SaveFlow> flow;
};
