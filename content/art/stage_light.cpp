#include "art/stage_light.h"

#include "art/sky.h"

#include <cmath>
#include <numbers>

namespace stage_light
{
namespace
{
// As in the database.
constexpr Colour kSun{1.2f, 0.95f, 0.62f};
constexpr float kAmbientIntensity = 0.8f;

constexpr float kPi = std::numbers::pi_v<float>;
constexpr float kConstant = 0.2820948f, kLinear = 0.4886025f; // of the harmonics
constexpr float kSpread = 2.0f / 3;                           // what a matt surface keeps of the linear part
} // namespace

const std::array<Vector4, 3>& Sky()
{
    static const std::array<Vector4, 3> sky = []
    {
        constexpr int kRings = 64, kPlaces = 128; // of equal area
        constexpr float kArea = 4 * kPi / (kRings * kPlaces), kDisc = 0.06f;
        const Vector3 sun = Normalized(sky::kTowardsSun);
        std::array<Vector4, 3> sums{};
        for (int ring = 0; ring < kRings; ++ring)
            for (int place = 0; place < kPlaces; ++place)
            {
                const float y = (static_cast<float>(ring) + 0.5f) * 2 / kRings - 1,
                            around = std::sqrt(1 - y * y);
                const float angle = static_cast<float>(place) * 2 * kPi / kPlaces;
                const Vector3 d{std::cos(angle) * around, y, std::sin(angle) * around};
                if (Dot(d, sun) > std::cos(kDisc))
                    continue;
                const Colour seen = sky::At(d);
                const float channels[] = {seen.r, seen.g, seen.b};
                for (int i = 0; i < 3; ++i)
                {
                    const float light = channels[i] * kArea;
                    sums[i].x += kConstant * light;
                    sums[i].y += kLinear * light * d.y;
                    sums[i].z += kLinear * light * d.z;
                    sums[i].w += kLinear * light * d.x;
                }
            }
        return sums;
    }();
    return sky;
}

namespace
{
Colour Lit(const Vector3& normal, float skyShare, float sunlight)
{
    const auto channel = [&](int i, float sun)
    {
        const Vector4& c = Sky()[i];
        const float ambient =
            kConstant * c.x + kSpread * kLinear * (c.y * normal.y + c.z * normal.z + c.w * normal.x);
        return kAmbientIntensity * ambient * skyShare + sun * sunlight;
    };
    return {channel(0, kSun.r), channel(1, kSun.g), channel(2, kSun.b)};
}

// Shade is violet ink, not the sky's green.
Colour Inked(const Colour& lit, float shade)
{
    return {lit.r * (1 + 0.14f * shade), lit.g * (1 - 0.1f * shade), lit.b * (1 + 0.1f * shade)};
}
} // namespace

Colour On(const Vector3& normal, float skyShare, float sunShare)
{
    const float sunlight = std::max(0.0f, Dot(normal, Normalized(sky::kTowardsSun))) * sunShare;
    return Inked(Lit(normal, skyShare, sunlight), 1 - sunlight);
}

Colour OnGround(const Vector3& normal, float skyShare, float sunShare)
{
    // What the sky does not reach gets some light from the things around.
    constexpr float kSteeper = 0.35f, kFromAround = 0.4f;
    const float facing = (Dot(normal, Normalized(sky::kTowardsSun)) + kSteeper) / (1 + kSteeper);
    const float sky = std::lerp(kFromAround, 1.0f, skyShare);
    return Inked(Lit(normal, sky, std::max(0.0f, facing) * sunShare), 1 - sunShare);
}
} // namespace stage_light
