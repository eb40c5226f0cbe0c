#include "art/stage_light.h"

#include "art/sky.h"

#include <cmath>
#include <numbers>

namespace
{
constexpr float kAmbientIntensity = 0.8f; // as in the database

constexpr float kPi = std::numbers::pi_v<float>;
constexpr float kConstant = 0.2820948f, kLinear = 0.4886025f; // of the spherical harmonics
constexpr float kSpread = 2.0f / 3;                           // weight of the linear part on a matt surface

// Shade is tinted violet, not in the sky's green.
Colour Inked(const Colour& lit, float shade)
{
    return {lit.r * (1 + 0.14f * shade), lit.g * (1 - 0.1f * shade), lit.b * (1 + 0.1f * shade)};
}
} // namespace

StageLight::StageLight(const Daylight& day) : towardsSun_(Normalized(day.towardsSun)), sunlight_(day.sunlight)
{
    constexpr int kRings = 64, kPlaces = 128; // samples of the sky, equal in area
    constexpr float kArea = 4 * kPi / (kRings * kPlaces), kDisc = 0.06f;
    const Vector3 disc = Normalized(day.towardsDisc);
    for (int ring = 0; ring < kRings; ++ring)
        for (int place = 0; place < kPlaces; ++place)
        {
            const float y = (static_cast<float>(ring) + 0.5f) * 2 / kRings - 1, around = std::sqrt(1 - y * y);
            const float angle = static_cast<float>(place) * 2 * kPi / kPlaces;
            const Vector3 d{std::cos(angle) * around, y, std::sin(angle) * around};
            if (Dot(d, disc) > std::cos(kDisc))
                continue;
            const Colour seen = sky::At(day, d);
            const float channels[] = {seen.r, seen.g, seen.b};
            for (int i = 0; i < 3; ++i)
            {
                const float light = channels[i] * kArea;
                sky_[i].x += kConstant * light;
                sky_[i].y += kLinear * light * d.y;
                sky_[i].z += kLinear * light * d.z;
                sky_[i].w += kLinear * light * d.x;
            }
        }
}

Colour StageLight::Lit(const Vector3& normal, float skyShare, float sunlight) const
{
    const auto channel = [&](int i, float sun)
    {
        const Vector4& c = sky_[i];
        const float ambient =
            kConstant * c.x + kSpread * kLinear * (c.y * normal.y + c.z * normal.z + c.w * normal.x);
        return kAmbientIntensity * ambient * skyShare + sun * sunlight;
    };
    return {channel(0, sunlight_.r), channel(1, sunlight_.g), channel(2, sunlight_.b)};
}

Colour StageLight::On(const Vector3& normal, float skyShare, float sunShare) const
{
    const float sunlight = std::max(0.0f, Dot(normal, towardsSun_)) * sunShare;
    return Inked(Lit(normal, skyShare, sunlight), 1 - sunlight);
}

Colour StageLight::OnGround(const Vector3& normal, float skyShare, float sunShare) const
{
    // Surfaces in the shade get some light reflected by their surroundings.
    constexpr float kSteeper = 0.35f, kFromAround = 0.4f;
    const float facing = (Dot(normal, towardsSun_) + kSteeper) / (1 + kSteeper);
    const float sky = std::lerp(kFromAround, 1.0f, skyShare);
    return Inked(Lit(normal, sky, std::max(0.0f, facing) * sunShare), 1 - sunShare);
}

Colour UnderWater(const Colour& light, float depth)
{
    // Light reflected by the bottom fades, red first; deep water has a colour of its own.
    constexpr Colour kDeep{0.14f, 0.6f, 0.8f};
    return {light.r * std::lerp(kDeep.r, 1.0f, std::exp(-1.1f * depth)),
            light.g * std::lerp(kDeep.g, 1.0f, std::exp(-0.75f * depth)),
            light.b * std::lerp(kDeep.b, 1.0f, std::exp(-0.5f * depth))};
}
