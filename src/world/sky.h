#pragma once

#include "render/material.h"
#include "render/resources.h"
#include "world/sky_box.h"

#include <optional>
#include <string>
#include <vector>

class CameraNode;

// What lies around a track: the painted sky, hills at the horizon, and the colours that things mirror.
class Sky
{
public:
    // The script tells the colours from overhead to the horizon.
    void Load(const std::string& atmosphere, const Vector3& towardsSun, float sunIntensity);
    // The pictures of the sky are "<path>_r.tga" and so on, as `SkyBox` has them.
    void LoadBox(const std::string& path) { box_.emplace(path); }
    // A ring around the world's middle: a quarter of it for each quarter of the picture, from the top down.
    void BuildHorizon(const std::string& texture, float radius, float height, float base);

    // Where the sky is lit by the sun. Directions below the horizon have its colour.
    Vector3 ColorForDirection(const Vector3& direction) const;

    // Behind everything. Both turn around the upright axis, in degrees.
    void Draw(const CameraNode& camera, float boxRotation, float horizonRotation);

private:
    void DrawHorizon(const Matrix4& camera, float rotation);

    std::vector<Vector3> gradient_;
    Vector3 towardsSun_{0, 1, 0};
    float sunIntensity_ = 0.0f, ambient_ = 0.0f;
    std::optional<SkyBox> box_;

    Material horizonMaterial_;
    VertexBufferRef horizonRing_; // none without a horizon
    Matrix4 horizonPlace_;
};
