#pragma once

#include "app/event_manager.h"
#include "core/modification_check.h"
#include "core/use_counted.h"
#include "frontend/dialog.h"
#include "frontend/help_bar.h"
#include "frontend/menu_fade.h"
#include "frontend/menu_map.h"
#include "frontend/menu_scenes.h"
#include "frontend/menu_switch.h"
#include "render/material.h"
#include "ui/animation_scripts.h"
#include "ui/window_animator.h"
#include "ui/window_manager.h"

#include <cstdint>
#include <string>

class PlayerProfile;
class SaveFlow;
class ScriptEventInterface;

// Everything between races: the menus, which scripts build from windows, and the scenes behind them.
// data/scripts/main.ked opens the first one.
class GUI : public MenuScenes
{
    Uses<AcquireWindowManager, ReleaseWindowManager> windows_; // must outlive everything that uses it
    MenuMap map_;                                              // a menu clears it when it is destroyed

public:
    GUI(SaveFlow& saveFlow, PlayerProfile& profile, ScriptEventInterface& scriptEvents);
    ~GUI() override;

    void ScriptInit();
    void Update(uint32_t gameStepMs);
    void Render();

    Material material; // for plain 2D drawing

    // Controlled by scripts: see gui_scripts.cpp.
    HelpBar help;
    ConfirmationDialog question;
    MessageBox box;
    MenuFade fade;
    MenuSwitch menus;
    int lastController = -2; // last one that pressed a key here, from 1

    bool TryCheat(const std::u16string& code);

private:
    static void OnEvent(const GameEvent* event, void* gui);
    void BindToScripts(ScriptState& scripts);
    void Leave();
    void HandleKeys(uint32_t ms);
    void UpdateLight(uint32_t ms);
    void PostKeys();
    void DrawLayers(int first, int last);

    SaveFlow& saveFlow_;
    PlayerProfile& profile_;
    WindowAnimator animator_;
    ScriptBinding animations_{[this](ScriptState& scripts) { BindAnimationsToScripts(scripts, animator_); }};
    ScriptBinding scripts_{[this](ScriptState& scripts) { BindToScripts(scripts); }};
    SHA1Context dataCheck_; // tells scripts whether the data files were modified
    bool isLeaving_ = false;
    EventListener listener_{OnEvent, EVENTTYPE_MENU, this};
};
