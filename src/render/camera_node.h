#pragma once

#include "render/projection.h"
#include "render/scene_node.h"

#include <array>
#include <numbers>

// The eye of a view: it looks along its matrix's third row. Cameras have no parent.
class CameraNode : public SceneNode
{
public:
    CameraNode();

    // Every remembered view becomes the present one, as after a jump.
    void ResetViewHistory();
    // Remembers the present view, once for each step of the physics.
    void PushViewHistory();

    ProjectionRecord projection; // of the frame that is drawn, made from the lens below
    float nearDistance = 1.0f;
    float farDistance = 1000.0f;
    float fieldOfView = std::numbers::pi_v<float> / 2; // from left to right, in radians
    float aspect = 1.0f;                               // width over height
    float lodScale = 1.0f;                             // distances count this much when details are chosen
    Vector3 velocity;                                  // in metres a second, for the listener
    std::array<Matrix4, 8> viewHistory;                // the newest first
    int cuts = 0;                                      // how often the history began anew
};
