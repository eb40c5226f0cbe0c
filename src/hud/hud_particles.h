#pragma once

#include "core/mapped_property.h"
#include "core/maths.h"

#include <array>
#include <cstdint>

class ScreenCanvas;
class SpriteSheet;

// How one kind of debris flies: Settings.HUDParticles. Sizes are in units of the whole screen, which is 480
// high; times are in milliseconds.
struct BurstSettings
{
    float perPixel = 0.0f; // per square unit lost
    int minPixels = 0;     // smaller losses create none
    int most = 0;
    Vector2 speed = {}; // units per second
    Vector2 scaleMinMax = {};
    float rotationMax = 0.0f; // rad per 10 ms
    float gravity = 0.0f;
    int lifeTime = 0;
    int fadeStart = 0;
};

// Particles above the HUD: debris and sparks where health is lost, flares from burning nitro. Positions are
// in units of the whole screen.
class HudParticles
{
public:
    static constexpr int kMost = 512;

    HudParticles(); // loads its images

    void Clear() { count_ = 0; }
    void Update(int32_t raceClock);
    void Draw(ScreenCanvas& screen) const;

    // Emits nitro flares from a rectangle in one direction.
    void SpawnFlares(Vector2 direction, int count, Vector2 corner, int player, Vector2 size);
    // Breaks a piece off the HUD.
    void SpawnCrash(int player, Vector2 size, Vector2 corner);

    int Count() const { return count_; }

private:
    enum Kind : uint8_t
    {
        PIECE = 0,
        FLARE = 3,
        SPARK = 5,
        KINDS = 7,
    };

    struct Particle
    {
        uint8_t owner = 0;
        uint8_t kind = PIECE; // index of the image
        float alpha = 1.0f;
        float scale = 1.0f;
        Vector2 place = {}, speed = {};
        float rotation = 0.0f;
        float spin = 0.0f; // rad per 10 ms
        int32_t birth = 0; // race clock
    };

    Particle& Next();
    void SpawnBurst(const BurstSettings& burst, int count, Kind first, int player, Vector2 size,
                    Vector2 corner);
    void DrawKinds(ScreenCanvas& screen, int first, int last) const;
    BurstSettings LifeOf(const Particle& particle) const;

    std::array<SpriteSheet*, KINDS> pictures_{};
    std::array<Particle, kMost> particles_;
    int count_ = 0;
    int replaced_ = 0; // the next to be replaced when the array is full, oldest first
    int32_t lastTime_ = 0;
    BurstSettings pieces_, sparks_;
    MappedTable pieceTable_, sparkTable_;
};
