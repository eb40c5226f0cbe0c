#include "world/water_colour.h"

#include "core/mersenne_twister.h"
#include "world/sky.h"

#include <algorithm>
#include <cmath>

namespace
{
constexpr float kIndexRatio = 0.7500018f; // air to water

uint32_t Byte(float share)
{
    return static_cast<uint32_t>(std::lrint(std::clamp(share, 0.0f, 1.0f) * 255.0f));
}

Vector3 RoughNormal(const Vector3& direction, const Vector2& variance, MersenneTwister& random)
{
    const float x = random.SignedFloat(), z = random.SignedFloat();
    const Vector3 jitter = Normalized({x * variance.x, 1.0f, z * variance.x});
    return Normalized(jitter * (1.0f - variance.y) + direction * variance.y);
}

// In the distance, water fades into the haze, with a slightly wavy edge.
float HorizonFade(const Vector3& d)
{
    const float width = (std::cos(d.z * 6.28f) + std::cos(d.x * 12.34f - 1.5707964f)) * 0.02f + 0.085f;
    return std::min(d.y / width, 1.0f);
}
} // namespace

Vector3 RefractDirection(const Vector3& normal, const Vector3& view, float ratio)
{
    const float c = Dot(normal, view);
    if (c < 0.0f)
        ratio = 1.0f / ratio;
    const float k = 1.0f - ratio * ratio * (1.0f - c * c);
    if (k < 0.0f) // total reflection
        return normal * (2.0f * c) - view;
    const float along = c >= 0.0f ? ratio * c - std::sqrt(k) : ratio * c + std::sqrt(k);
    return normal * along - view * ratio;
}

uint32_t WaterColorForDirection(Vector3 d, const Sky& sky, const WaterColours& water,
                                const Vector3& towardsSun, MersenneTwister& random)
{
    Vector3 normal{0, 1, 0};
    if (d.y < 0.0f)
    {
        d.y = -d.y;
        normal = RoughNormal(d, water.variance, random);
    }
    const float c = Dot(normal, d);
    const float straight = (1.0f - kIndexRatio) / (1.0f + kIndexRatio), least = straight * straight;
    const float mirrored = least + (1.0f - least) * std::pow(1.0f - std::abs(c), 5.0f);

    Vector3 reflection = normal * (2.0f * c) - d;
    reflection.y = std::clamp(std::abs(reflection.y), 0.01f, 0.999f);
    const float highlight = std::pow(std::max(0.0f, Dot(Normalized(d + towardsSun), normal)), 8.0f);
    const Vector3 above = (sky.ColorForDirection(reflection) + water.sunlight * highlight) * mirrored;

    const float depth = -RefractDirection(normal, d, kIndexRatio).y; // 1 when looking straight down
    const Vector3 body = water.level * (1.0f - depth) + water.down * depth;
    const float clear = std::lerp(water.background.x, water.background.y, depth);
    const Vector3 below = body * ((1.0f - clear) * (1.0f - mirrored));
    const float opacity = 1.0f - clear * (1.0f - mirrored);

    const float fade = HorizonFade(d);
    const Vector3 colour = above * fade + below;
    return Byte(opacity * fade) << 24 | Byte(colour.x) << 16 | Byte(colour.y) << 8 | Byte(colour.z);
}
