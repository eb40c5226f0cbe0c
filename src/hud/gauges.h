#pragma once

#include "core/maths.h"

struct HudFrame;
class SpriteSheet;

// The driving instruments: speed, engine speed, gear and nitro.
class Gauges
{
public:
    void DrawSpeedometer(const HudFrame& frame, Vector2 place);
    // Small ones, for split screens and derbies.
    void DrawNitroBar(const HudFrame& frame, Vector2 place);
    void DrawSpeed(const HudFrame& frame, Vector2 place);

    // They keep what the launch of the driver has left.
    bool frozen = false;

private:
    void ReadCar(const HudFrame& frame);
    void DrawNitroRing(const HudFrame& frame, Vector2 centre);
    void EmitFlares(const HudFrame& frame, Vector2 corner, Vector2 size, Vector2 direction);
    void DrawGain(const HudFrame& frame, Vector2 centre);

    int speed_ = 0;
    float needle_ = 0.0f; // 0 to 1
    int gear_ = 0;
    float flares_ = 0.0f;       // due since the last whole one
    float lastReserve_ = -1.0f; // s; below 0 before the first picture
    float gain_ = 0.0f;         // nitro that was won just now
};

// A speed in the player's unit, right-aligned, and that unit.
void DrawSpeedDigits(const HudFrame& frame, Vector2 place, Vector2 unitOffset, int speed);
