#pragma once

#include "render/material.h"
#include "render/render_device.h"

#include <vector>

class Texture;
class Track;

// Draws the light of headlamps on dark ground: for each car a texture on the ground's own triangles, blended
// additively.
class HeadLights
{
public:
    explicit HeadLights(Texture* beam);
    HeadLights(const HeadLights&) = delete;
    HeadLights& operator=(const HeadLights&) = delete;

    // Once per frame, when the nodes are in their final position.
    void Gather(const Track& track);
    // Once per view.
    void Draw();

private:
    void Light(const Track& track, const Matrix4& lamps, float strength);

    Material material_;
    std::vector<SpriteVertex> vertices_;
};
