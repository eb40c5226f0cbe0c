#pragma once

#include "world/head_lights.h"

#include <optional>

class SceneRenderer;
class Track;

// What flies over a track, what marks it, its wires and the cars' lamps are drawn as long as this
// lives. Make it before the textures are loaded; the views begin without particles.
class SceneEffects
{
public:
    SceneEffects(SceneRenderer& renderer, Track& track, int views);
    ~SceneEffects();
    SceneEffects(const SceneEffects&) = delete;
    SceneEffects& operator=(const SceneEffects&) = delete;

private:
    std::optional<HeadLights> headLights_; // at night
};
