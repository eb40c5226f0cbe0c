#pragma once

#include "core/maths.h"

class SceneNode;

// The shine of a car's lamp: a quad that keeps its direction on the car, and is the
// brighter the more directly it faces the camera.
struct CarLightFlare
{
    Matrix4 orientation;             // its z axis points out of the car
    const SceneNode* node = nullptr; // that it moves with
    Vector2 size{1, 1};              // m
    float sharpness = 1.0f;          // how fast it fades beside its axis
    float minAlpha = 0.0f, maxAlpha = 1.0f;
    float brightness = 1.0f;     // 0 when it is switched off
    Vector4 mapping{0, 0, 1, 1}; // its place in the flares' picture: left, top, right, bottom
};
