#pragma once

#include "core/mapped_property.h"
#include "core/maths.h"

#include <array>
#include <cstdint>

class SpriteSheet;
struct HudFrame;

// The panel of the nearest opponent, and the markers above cars in derbies and hunts.
struct DamageLook
{
    explicit DamageLook(int rules);

    Vector2 damageOffset;
    Vector2 damageBaseOffset[3] = {};
    Vector2 damageFaceOffset;
    Vector2 damageNameOffset;
    Vector2 damageBarOffset;
    int damageFadeTime = 0;
    float damageFadeSize = 0.0f;
    int damageMinTime = 0;
    int damageDestroyDelay = 0;
    float damageScanDist = 0.0f;
    float damageScanAngle = 0.0f;
    float damageScanCloseDist = 0.0f;

    // Markers
    float damageIndicatorMaxDist = 0.0f;
    float damageIndicatorScale = 0.0f;
    float damageIndicatorYOffset = 0.0f;
    float damageIndicatorAlpha = 0.0f;

    // Null where there is nobody to hit.
    static constexpr int kPlayerFace = 7;
    std::array<SpriteSheet*, 8> faces{};
    SpriteSheet *namePlate = nullptr, *healthBack = nullptr, *facePlate = nullptr, *health = nullptr;
    SpriteSheet* healthGlow = nullptr;
    SpriteSheet* carMark = nullptr;

private:
    MappedTable table_;
};

// The opponent ahead and their remaining health; in a derby also the player's own. Lost health stays bright
// for a moment, and pieces fly off the bar.
class DamageDisplay
{
public:
    // Switches to the driver who was just hit. `strength` is 0 to 1.
    void ShowHit(const HudFrame& frame, int racer, float strength);
    void ShowOwnHit(const HudFrame& frame, float strength);

    void Draw(const HudFrame& frame, Vector2 place);
    // The player's own bar, which is mirrored.
    void DrawOwn(const HudFrame& frame, Vector2 place);

private:
    // Times are on the race clock.
    struct Record
    {
        int target = 0; // player number
        float shownHealth = 0.0f;
        float recentLoss = 0.0f;
        int32_t lastLoss = 0;
        int32_t drained = 0; // when the bright part had drained
        float hitStrength = 0.0f;
        int32_t hitTime = 0;
        bool breaks = false; // the next loss sends pieces flying
    };

    static int Scan(const HudFrame& frame);
    static Record RecordOf(const HudFrame& frame, int target);
    void DrawPanel(const HudFrame& frame, Record& record, Vector2 place, float opacity);
    // True if health was lost.
    static bool DrawBar(const HudFrame& frame, Record& record, Vector2 place, float opacity, bool mirrored);

    Record current_, next_, own_;
    bool fading_ = false; // from current to next
    int32_t fadeStart_ = 0;
    int32_t shownSince_ = 0; // or when they last lost health; 0 if nobody was shown yet
};

// Triangles above other cars: in a derby above everybody near, from green to red, in a hunt above the
// hunters.
void DrawCarMarks(const HudFrame& frame);
