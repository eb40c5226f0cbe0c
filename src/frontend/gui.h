#pragma once

#include "core/modification_check.h"
#include "core/use_counted.h"
#include "frontend/menu_map.h"
#include "frontend/menu_scenes.h"
#include "frontend/race_choice.h"
#include "render/material.h"
#include "ui/animation_scripts.h"
#include "ui/window_animator.h"
#include "ui/window_manager.h"

#include <cstdint>

class SaveFlow;

// What runs between the races: the menus' start script, its windows and what stands behind them.
class GUI : public MenuScenes
{
public:
    explicit GUI(SaveFlow& saveFlow);
    ~GUI() override;

    // Runs data/scripts/main.ked.
    void ScriptInit();
    void Update(uint32_t gameStepMs);
    void Render(uint32_t gameStepMs);

    Material material;  // for plain 2D drawing
    int controller = 0; // the one it waits for, from 1; 0 none
    int menuContext = 0;
    bool startRequested = false;

private:
    void UpdateWindows(uint32_t gameStepMs);
    void DrawWindows(int first, int last); // their layers

    SaveFlow& saveFlow_;
    Uses<AcquireWindowManager, ReleaseWindowManager> windows_;
    WindowAnimator animator_;
    ScriptBinding animations_{[this](ScriptState& scripts) { BindAnimationsToScripts(scripts, animator_); }};
    SHA1Context dataCheck_; // scripts can tell by it whether somebody changed the data
    MenuMap map_;
    ScriptBinding scripts_;
    RaceChoice choice_{material};
};
