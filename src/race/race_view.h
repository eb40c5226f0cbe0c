#pragma once

#include "app/car_state.h"

class CameraNode;
class GameCamera;
class Player;

// A part of the screen, whom it shows, and through which camera. Drawing, displays and listeners
// share one list of them.
struct RaceView
{
    int x = 0, y = 0, width = 0, height = 0; // pixels
    Player* player = nullptr;                // none in the menus
    // From here on set anew for each picture.
    CameraNode* camera = nullptr;
    float zoom = 1.0f;                // sees that much wider than its lens
    CarVisibility ownCar = CAR_SHOWN; // in this view
};

// A view that fills the screen and belongs to nobody.
RaceView WholeScreen(CameraNode& camera);

// Looks through the camera. `zoom` is what the speed of its player asks for; some cameras see as
// much at any speed.
void LookThrough(RaceView& view, GameCamera& camera, float zoom = 1.0f);
