#include "art/sky.h"

#include "art/noise.h"

#include <array>
#include <numbers>

namespace sky
{
namespace
{
constexpr float kTurn = 2 * std::numbers::pi_v<float>;

struct Ridge
{
    float height, roughness; // tangents of the angle above the horizon
    int hills;               // round the whole circle
    float pines;
    Colour colour;
    uint32_t seed;
};

// From the farthest on: each is lighter than the one before it.
const std::array kRidges{
    Ridge{0.082f, 0.05f, 9, 0.0f, Mix(style::kPine, style::kPeach, 0.72f), 60},
    Ridge{0.06f, 0.042f, 14, 0.0f, Mix(style::kPine, style::kPeach, 0.55f), 61},
    Ridge{0.034f, 0.022f, 22, 0.008f, Mix(style::kPine, style::kPeach, 0.36f), 62},
};

// A row of pointed trees as seen from afar: the height of the tallest tip at this place.
float PinesAt(float azimuth, const Ridge& ridge)
{
    if (ridge.pines == 0.0f || Noise(azimuth * 40, 0.5f, 40, ridge.seed + 1) < 0.35f)
        return 0.0f;
    constexpr int kTrees = 900;
    const float place = azimuth * kTrees;
    const int tree = static_cast<int>(place);
    const float fromTrunk = std::abs(place - std::floor(place) - 0.5f) * 2;
    return ridge.pines * (0.5f + RandomAt(tree, 0, ridge.seed)) * (1.0f - fromTrunk);
}

// One transparent colour before another.
Colour Over(const Colour& near, const Colour& far)
{
    const float alpha = near.a + far.a * (1 - near.a);
    const Colour mixed = alpha > 0 ? Mix(far, near, near.a / alpha) : near;
    return {mixed.r, mixed.g, mixed.b, alpha};
}

Colour WithClouds(const Colour& sky, const Vector3& d, float towardsSun)
{
    // Clouds lie in a flat layer, so they crowd together towards the horizon.
    const float far = 1.0f / (d.y + 0.12f);
    const float shape = Clouds(d.x * far * 1.1f, d.z * far * 2.2f, 5, 0, 63);
    const float amount = Smooth(0.52f, 0.54f, shape) * Smooth(0.03f, 0.14f, d.y);
    const Colour lit = Mix(style::kPaper, style::kPeach, 0.2f + 0.5f * towardsSun);
    const Colour shaded = Mix(sky, style::kPeach, 0.45f);
    return Mix(sky, Mix(shaded, lit, Smooth(0.575f, 0.6f, shape)), amount * 0.8f);
}
} // namespace

Colour Gradient(float height)
{
    const Colour overhead = Mix(style::kLagoon, style::kInk, 0.25f);
    const Colour middle = Mix(style::kLagoon, style::kPaper, 0.35f);
    return height < 0.35f ? Mix(style::kPeach, middle, Smooth(0.0f, 0.35f, height))
                          : Mix(middle, overhead, Smooth(0.35f, 1.0f, height));
}

Colour Air(const Vector3& direction)
{
    const Vector3 d = Normalized(direction), sun = Normalized(kTowardsSun);
    const float nearness = Dot(d, sun);
    const float glow = std::pow(std::max(nearness, 0.0f), 6.0f);
    Colour colour = Mix(Gradient(std::max(d.y, 0.0f)), style::kPaper, 0.55f * glow);

    // The posters' rays, faint enough to be the air's.
    const Vector3 right = Normalized(Cross({0, 1, 0}, sun)), up = Cross(sun, right);
    const float around = std::atan2(Dot(d, up), Dot(d, right)) / kTurn * 22;
    const float ray = Smooth(0.18f, 0.22f, std::abs(around - std::round(around)));
    colour = Mix(colour, style::kPaper, 0.1f * ray * std::max(nearness, 0.0f));

    colour = WithClouds(colour, {d.x, std::max(d.y, 0.0f), d.z}, std::max(nearness, 0.0f));
    const float fromSun = std::acos(std::min(nearness, 1.0f));
    colour = Mix(colour, style::kSun, 0.5f * (1.0f - Smooth(0.05f, 0.16f, fromSun)));
    return Mix(colour, Mix(style::kPaper, style::kSun, 0.25f), 1.0f - Smooth(0.05f, 0.055f, fromSun));
}

Colour Land(float azimuth, float slope)
{
    constexpr float kEdge = 0.0006f;
    Colour colour = kRidges[0].colour.WithAlpha(0);
    for (const Ridge& ridge : kRidges)
    {
        const float hills =
            Clouds(azimuth * static_cast<float>(ridge.hills), 0.5f, 3, ridge.hills, ridge.seed);
        const float top = ridge.height + (hills - 0.5f) * 2 * ridge.roughness + PinesAt(azimuth, ridge);
        // Haze lies in the valleys.
        const Colour body =
            Mix(Mix(ridge.colour, style::kPeach, 0.3f), ridge.colour, Smooth(-0.02f, 0.05f, slope));
        const float cover = 1 - Smooth(top - kEdge, top + kEdge, slope);
        colour = Over(body.WithAlpha(cover), colour);
    }
    // Before them lies the plain, with woods that one sees from the side.
    const float wood = Smooth(0.55f, 0.62f, Clouds(azimuth * 90, slope * 420 + 60, 2, 90, 64));
    const Colour plain = Mix(kHaze, kRidges.back().colour, 0.45f * wood * Smooth(-0.1f, -0.03f, slope));
    return Mix(plain, colour, Smooth(-0.012f, 0.016f, slope));
}

Colour At(const Vector3& direction)
{
    const Vector3 d = Normalized(direction);
    if (d.y < 0.0f)
        return Mix(Mix(style::kPine, style::kPeach, 0.25f), Mix(style::kPine, style::kEarth, 0.5f),
                   Smooth(0.0f, 0.4f, -d.y));
    const Colour land =
        Land(std::atan2(d.x, d.z) / kTurn + 0.5f, d.y / std::max(0.001f, std::hypot(d.x, d.z)));
    return Mix(Air(d), {land.r, land.g, land.b, 1}, land.a);
}
} // namespace sky
