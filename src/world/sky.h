#pragma once

#include "render/material.h"
#include "render/resources.h"
#include "world/sky_box.h"

#include <optional>
#include <string>
#include <vector>

class CameraNode;

// Everything around a track: the painted sky, hills on the horizon, and the colours that objects reflect.
class Sky
{
public:
    // The script lists the colours from the zenith to the horizon.
    void Load(const std::string& atmosphere, const Vector3& towardsSun, float sunIntensity);
    // The textures are "<path>_r.tga" and so on, see `SkyBox`.
    void LoadBox(const std::string& path) { box_.emplace(path); }
    // A ring around the centre of the world. The texture has a quarter of it in each quarter of its height,
    // from the top down.
    void BuildHorizon(const std::string& texture, float radius, float height, float base);

    // The sky's colour in a direction, lit by the sun. Below the horizon it is that of the horizon.
    Vector3 ColorForDirection(const Vector3& direction) const;

    // Draws the background. Both rotations are about the vertical axis, in degrees.
    void Draw(const CameraNode& camera, float boxRotation, float horizonRotation);

private:
    void DrawHorizon(const Matrix4& camera, float rotation);

    std::vector<Vector3> gradient_;
    Vector3 towardsSun_{0, 1, 0};
    float sunIntensity_ = 0.0f, ambient_ = 0.0f;
    std::optional<SkyBox> box_;

    Material horizonMaterial_;
    VertexBufferRef horizonRing_; // null without a horizon
    Matrix4 horizonPlace_;
};
