#include "hud/hud_particles.h"

#include "core/mersenne_twister.h"
#include "ui/screen_canvas.h"

#include <algorithm>
#include <numbers>

namespace
{
constexpr float kPi = std::numbers::pi_v<float>;
constexpr float kBottom = 640.0f; // particles below this are gone for good
constexpr float kUpdate = 0.01f;  // s; the unit of time of `spin`
constexpr BurstSettings kFlares{.lifeTime = 200};

const MappedProperty kPieceRows[] = {
    Mapped("CrashPiecesPerPixel", &BurstSettings::perPixel),
    Mapped("CrashPiecesMinPixels", &BurstSettings::minPixels),
    Mapped("CrashMaxPieces", &BurstSettings::most),
    Mapped("CrashPieceSpeed", &BurstSettings::speed),
    Mapped("CrashPieceScaleMinMax", &BurstSettings::scaleMinMax),
    Mapped("CrashPieceRotationMax", &BurstSettings::rotationMax),
    Mapped("CrashPieceGravity", &BurstSettings::gravity),
    Mapped("CrashPieceLifeTime", &BurstSettings::lifeTime),
    Mapped("CrashPieceFadeStart", &BurstSettings::fadeStart),
    kMappedEnd,
};

const MappedProperty kSparkRows[] = {
    Mapped("CrashSparksPerPixel", &BurstSettings::perPixel),
    Mapped("CrashSparksMinPixels", &BurstSettings::minPixels),
    Mapped("CrashMaxSparks", &BurstSettings::most),
    Mapped("CrashSparkSpeed", &BurstSettings::speed),
    Mapped("CrashSparkScaleMinMax", &BurstSettings::scaleMinMax),
    Mapped("CrashSparkRotationMax", &BurstSettings::rotationMax),
    Mapped("CrashSparkGravity", &BurstSettings::gravity),
    Mapped("CrashSparkLifeTime", &BurstSettings::lifeTime),
    Mapped("CrashSparkFadeStart", &BurstSettings::fadeStart),
    kMappedEnd,
};

int CountFor(const BurstSettings& burst, float area)
{
    if (area < static_cast<float>(burst.minPixels))
        return 0;
    return std::min(static_cast<int>(std::lrint(area * burst.perPixel)), burst.most);
}
} // namespace

HudParticles::HudParticles()
    : pieceTable_("Settings.HUDParticles", kPieceRows, &pieces_),
      sparkTable_("Settings.HUDParticles", kSparkRows, &sparks_)
{
    const SpriteSheetRegistry::Request pieces[] = {
        {"impact_piece1", &pictures_[0]}, {"impact_piece2", &pictures_[1]}, {"impact_piece3", &pictures_[2]}};
    const SpriteSheetRegistry::Request lights[] = {{"nitro_flare_1", &pictures_[3]},
                                                   {"nitro_flare_2", &pictures_[4]},
                                                   {"impact_spark1", &pictures_[5]},
                                                   {"impact_spark2", &pictures_[6]}};
    GetSpriteSheetRegistry()->Load("data/global/particles", "HUD_particles_2d", pieces, BLEND_ALPHA);
    GetSpriteSheetRegistry()->Load("data/global/particles", "HUD_particles_2d", lights, BLEND_ADD_ALPHA);
}

HudParticles::Particle& HudParticles::Next()
{
    Particle& particle = count_ < kMost ? particles_[count_++] : particles_[replaced_++ % kMost];
    particle = {.birth = lastTime_};
    return particle;
}

void HudParticles::SpawnFlares(Vector2 direction, int count, Vector2 corner, int player, Vector2 size)
{
    constexpr float kAhead = 100.0f, kSpread = 300.0f, kAside = 200.0f; // units per second
    MersenneTwister& random = EffectsRandom();
    for (int i = 0; i < std::min(count, kMost); ++i)
    {
        Particle& flare = Next();
        flare.owner = static_cast<uint8_t>(player);
        flare.kind = static_cast<uint8_t>(FLARE + (random.Draw() & 1));
        flare.scale = 0.5f + random.UnitFloat() * 0.5f;
        flare.place = {corner.x + random.UnitFloat() * size.x, corner.y + random.UnitFloat() * size.y};
        const float ahead = kAhead + kSpread * (random.UnitFloat() - 0.5f),
                    aside = kAside * (random.UnitFloat() - 0.5f);
        flare.speed = {direction.x * ahead - direction.y * aside, direction.y * ahead + direction.x * aside};
    }
}

void HudParticles::SpawnBurst(const BurstSettings& burst, int count, Kind first, int player, Vector2 size,
                              Vector2 corner)
{
    const bool isPiece = first == PIECE;
    const uint32_t kinds = isPiece ? FLARE - PIECE : KINDS - SPARK;
    const float speed = isPiece ? 0.9f : 1.0f;
    MersenneTwister& random = EffectsRandom();
    for (int i = 0; i < count; ++i)
    {
        // Position and speed share the same random numbers, so everything flies outwards.
        const float across = random.UnitFloat(), down = random.UnitFloat();
        Particle& particle = Next();
        particle.owner = static_cast<uint8_t>(player);
        particle.kind = static_cast<uint8_t>(first + random.Draw() % kinds);
        particle.place = {corner.x + across * size.x, corner.y + down * size.y};
        particle.speed = {(2 * across - 1) * burst.speed.x * speed, (2 * down - 1) * burst.speed.y * speed};
        particle.rotation =
            isPiece ? static_cast<float>(random.Draw() & 1) * kPi : random.UnitFloat() * 2 * kPi;
        particle.spin = random.SignedFloat() * burst.rotationMax;
        particle.scale =
            burst.scaleMinMax.x + random.UnitFloat() * (burst.scaleMinMax.y - burst.scaleMinMax.x);
    }
}

void HudParticles::SpawnCrash(int player, Vector2 size, Vector2 corner)
{
    const float area = size.x * size.y;
    SpawnBurst(sparks_, CountFor(sparks_, area), SPARK, player, size, corner);
    SpawnBurst(pieces_, CountFor(pieces_, area), PIECE, player, size, corner);
}

BurstSettings HudParticles::LifeOf(const Particle& particle) const
{
    return particle.kind < FLARE ? pieces_ : particle.kind < SPARK ? kFlares : sparks_;
}

void HudParticles::Update(int32_t raceClock)
{
    const float seconds = static_cast<float>(raceClock - lastTime_) * 0.001f;
    int i = 0;
    while (i < count_)
    {
        Particle& particle = particles_[i];
        const BurstSettings life = LifeOf(particle);
        particle.speed.y += life.gravity * seconds;
        particle.place.x += particle.speed.x * seconds;
        particle.place.y += particle.speed.y * seconds;
        particle.rotation += particle.spin * seconds / kUpdate;

        const int age = raceClock - particle.birth;
        const int fade = life.lifeTime - life.fadeStart;
        particle.alpha =
            fade > 0 ? std::clamp(1 - static_cast<float>(age - life.fadeStart) / static_cast<float>(fade),
                                  0.0f, 1.0f)
                     : 1.0f;
        const float half = pictures_[particle.kind]->Current().height / 2;
        // The clock jumps back when the race restarts.
        if (age < 0 || age > life.lifeTime || particle.place.y > kBottom + half)
            particle = particles_[--count_];
        else
            ++i;
    }
    std::sort(particles_.begin(), particles_.begin() + count_,
              [](const Particle& a, const Particle& b) { return a.birth < b.birth; });
    replaced_ = 0;
    lastTime_ = raceClock;
}

void HudParticles::DrawKinds(ScreenCanvas& screen, int first, int last) const
{
    for (int i = 0; i < count_; ++i)
        if (const Particle& particle = particles_[i]; particle.kind >= first && particle.kind <= last)
            screen.Use(pictures_[particle.kind])
                .DrawRotated({}, {0.5f, 0.5f}, particle.place.x, particle.place.y, particle.rotation,
                             particle.alpha, particle.scale);
}

void HudParticles::Draw(ScreenCanvas& screen) const
{
    DrawKinds(screen, FLARE, SPARK - 1);
    DrawKinds(screen, SPARK, KINDS - 1);
    DrawKinds(screen, PIECE, FLARE - 1);
}
