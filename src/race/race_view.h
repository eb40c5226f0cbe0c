#pragma once

#include "vehicle/car.h"

class CameraNode;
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
