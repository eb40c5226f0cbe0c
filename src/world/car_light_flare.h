#pragma once

#include "core/maths.h"

class SceneNode;

// The glow of a car's lamp: a quad fixed to the car, brighter the more directly it faces the camera.
struct CarLightFlare
{
    Matrix4 orientation;             // z points out of the car
    const SceneNode* node = nullptr; // the node it moves with
    Vector2 size{1, 1};              // m
    float sharpness = 1.0f;          // how fast it fades off its axis
    float minAlpha = 0.0f, maxAlpha = 1.0f;
    float brightness = 1.0f;     // 0 when switched off
    Vector4 mapping{0, 0, 1, 1}; // its part of the flare texture: left, top, right, bottom
};
