#pragma once

#include "render/material.h"
#include "render/render_device.h"

#include <array>
#include <string>

// Five textures around the viewer, from the horizon up. The box is infinitely far away, so set the device's
// camera to the origin before drawing it.
class SkyBox
{
public:
    // The faces are "<path>_r.tga", _l, _u, _f and _b.
    explicit SkyBox(const std::string& path);
    void Draw(float rotation); // about the vertical axis, in degrees

private:
    std::array<Material, 5> faces_;
};
