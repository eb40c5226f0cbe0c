#pragma once

#include "app/fonts.h"
#include "core/file.h"
#include "hud/hud_assets.h"
#include "hud/hud_particles.h"
#include "hud/hud_race.h"
#include "hud/minimap.h"
#include "hud/player_hud.h"
#include "race/stunt_state.h"
#include "render/camera_node.h"
#include "render/texture_manager.h"
#include "script/script_state.h"

#include <memory>
#include <string>
#include <vector>

// Everything that the HUD reads from the data set, for as long as it lives. Device and archive must be open.
class HudData
{
public:
    explicit HudData(int language = 0);
    ~HudData();
    HudData(const HudData&) = delete;
    HudData& operator=(const HudData&) = delete;

private:
    ScriptState scripts_;
};

// Made-up racers with the data set's own HUD.
class HudScene
{
public:
    HudScene(int rules, int views, int language = 0);
    ~HudScene();

    // Advances by this much time, and leaves the last frame.
    void Run(int ms, int pictureMs = 20);
    PlayerHud& Hud(int view = 0) { return *huds_[view]; }
    // The viewports, as a race arranges them.
    static std::vector<ScreenPart> Views(int count);

private:
    HudData data_;

public:
    HudRace race;
    StuntState stunt;
    std::unique_ptr<HudAssets> assets;
    std::unique_ptr<HudParticles> particles;
    TextEffectList effects;

    // As it is now, without the ground below.
    void DrawDisplays();

private:
    std::unique_ptr<Minimap> map_;
    CameraNode camera_; // low over the ground, looking across the arena
    std::vector<std::unique_ptr<PlayerHud>> huds_;
};
