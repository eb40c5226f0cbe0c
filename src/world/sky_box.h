#pragma once

#include "render/material.h"
#include "render/render_device.h"

#include <array>
#include <string>

// Five pictures around the viewer, from the horizon up. It lies infinitely far away: the camera that the
// device has when it is drawn stands at the origin.
class SkyBox
{
public:
    // The faces are "<path>_r.tga", _l, _u, _f and _b.
    explicit SkyBox(const std::string& path);
    void Draw(float rotation); // around the upright axis, in degrees

private:
    std::array<Material, 5> faces_;
};
