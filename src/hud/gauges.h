#pragma once

#include "core/mapped_property.h"
#include "core/maths.h"

struct HudFrame;
class SpriteSheet;

// Angle ranges run from 0 to 10,000 rpm and from an empty to a full nitro tank.
struct GaugesLook
{
    GaugesLook(int rules, bool splitScreen);

    Vector2 meterOffset;
    Vector2 meterCenterOffset;
    Vector2 needlePivot;
    Vector2 needleAngleMinMax;
    Vector2 nitroBarPivot;
    Vector2 nitroBarAddPivot;
    Vector2 nitroBarAngleMinMax;
    float nitroEmitDist = 0.0f;

    // Flames along the nitro gauge, at its start and end.
    float nitroFlameDist = 0.0f;
    Vector2 nitroFlameScale;
    float nitroFlameDensity = 0.0f;
    float nitroFlameRate = 0.0f;
    float nitroFlameStartOffset = 0.0f;
    float nitroFlameEndOffset = 0.0f;
    Vector2 ssNitroFlameScale;
    float ssNitroFlameStartOffset = 0.0f;
    float ssNitroFlameEndOffset = 0.0f;
    Vector4 nitroFlameStart;
    Vector4 nitroFlameEnd;
    float nitroFlameDistort = 0.0f;

    // Texts, and the small instruments for split screens.
    Vector2 nitroGainOffset;
    Vector2 gearOffset;
    Vector2 speedOffset;
    Vector2 unitTopOffset;
    Vector2 unitBottomOffset;
    Vector2 ssMeterOffset;
    Vector2 ssSpeedOffset;

    SpriteSheet *meter = nullptr, *needle = nullptr, *kph = nullptr, *mph = nullptr, *nitro = nullptr;
    SpriteSheet* nitroGlow = nullptr;
    SpriteSheet* flame = nullptr;
    SpriteSheet* nitroText = nullptr;
    SpriteSheet *nitroBarBack = nullptr, *nitroBar = nullptr;

private:
    MappedTable table_;
};

// The instruments: speed, revs, gear and nitro.
class Gauges
{
public:
    void DrawSpeedometer(const HudFrame& frame, Vector2 place);
    // The small ones, for split screens and derbies.
    void DrawNitroBar(const HudFrame& frame, Vector2 place);
    void DrawSpeed(const HudFrame& frame, Vector2 place);

    // keeps the readings from the moment the driver was launched
    bool frozen = false;

private:
    void ReadCar(const HudFrame& frame);
    void DrawNitroRing(const HudFrame& frame, Vector2 centre);
    void EmitFlares(const HudFrame& frame, Vector2 corner, Vector2 size, Vector2 direction);
    void DrawGain(const HudFrame& frame, Vector2 centre);

    int speed_ = 0;
    float needle_ = 0.0f; // 0 to 1
    int gear_ = 0;
    float flares_ = 0.0f;       // fraction carried over to the next frame
    float lastReserve_ = -1.0f; // s; negative before the first frame
    float gain_ = 0.0f;         // nitro gained a moment ago
};

// A speed in the player's unit, right-aligned, followed by the unit.
void DrawSpeedDigits(const HudFrame& frame, Vector2 place, Vector2 unitOffset, int speed);
