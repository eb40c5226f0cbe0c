#pragma once

#include "app/car_state.h"

class CameraNode;
class GameCamera;
class Player;

// A viewport, the player it shows, and its camera. Rendering, HUD and listeners share one list of them.
struct RaceView
{
    int x = 0, y = 0, width = 0, height = 0; // pixels
    Player* player = nullptr;                // null in the menus
    // Set every frame:
    CameraNode* camera = nullptr;
    float zoom = 1.0f;                // widens the lens's view by this factor
    CarVisibility ownCar = CAR_SHOWN; // in this view
};

// A full-screen view without a player.
RaceView WholeScreen(CameraNode& camera);

// Looks through the camera. `zoom` is the widening for the player's speed; some cameras ignore it.
void LookThrough(RaceView& view, GameCamera& camera, float zoom = 1.0f);
