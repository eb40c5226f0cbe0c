#pragma once

#include "render/material.h"
#include "render/render_device.h"

#include <vector>

class Texture;
class Track;

// What cars' headlamps throw on the ground before them where it is dark: for each car a picture on the
// ground's own triangles, added to what is there.
class HeadLights
{
public:
    explicit HeadLights(Texture* picture);
    HeadLights(const HeadLights&) = delete;
    HeadLights& operator=(const HeadLights&) = delete;

    // For each picture, once the nodes are where it shows them.
    void Gather(const Track& track);
    // For each view.
    void Draw();

private:
    void Light(const Track& track, const Matrix4& lamps, float strength);

    Material material_;
    std::vector<SpriteVertex> vertices_;
};
