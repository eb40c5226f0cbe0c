#pragma once

#include "render/projection.h"
#include "render/scene_node.h"

#include <array>
#include <numbers>

// A camera looks along the third row of its matrix. Cameras have no parent.
class CameraNode : public SceneNode
{
public:
    CameraNode();

    // Fills the history with the current view, for example after a jump.
    void ResetViewHistory();
    // Adds the current view to the history, once per physics step.
    void PushViewHistory();

    ProjectionRecord projection; // for the current frame, calculated from the lens below
    float nearDistance = 1.0f;
    float farDistance = 1000.0f;
    float fieldOfView = std::numbers::pi_v<float> / 2; // horizontal, in radians
    float aspect = 1.0f;                               // width over height
    float lodScale = 1.0f;                             // scales distances when levels of detail are chosen
    Vector3 velocity;                                  // m/s, for the sound listener
    std::array<Matrix4, 8> viewHistory;                // newest first
    int cuts = 0;                                      // how often the history was reset
};
