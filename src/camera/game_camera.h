#pragma once

#include "render/camera_node.h"
#include "vehicle/car.h"

class Player;

// One way of looking at a car, out of a set of them.
struct CameraRig
{
    CarVisibility ownCar = CAR_SHOWN; // how the camera's own car appears in its view
    bool speedZoom = true;            // sees more to the sides at speed
};

// Follows a player and looks through a rig.
class GameCamera
{
public:
    virtual ~GameCamera() = default;
    virtual const CameraRig* GetDefinition() const { return definition; }

    CameraNode node;
    Player* player = nullptr;
    const CameraRig* definition = nullptr;
};

// The cameras of one view, of which one is shown: the player's own, and the track's.
struct CameraEntry
{
    GameCamera playerCamera, trackCamera;
    GameCamera* active = &playerCamera;
};
