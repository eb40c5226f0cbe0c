#include "synth/filter.h"

#include <cmath>
#include <numbers>

namespace
{
struct Angle
{
    float cosine, alpha;
};

Angle AngleOf(float hertz, float q, int rate)
{
    const float w = 2.0f * std::numbers::pi_v<float> * hertz / static_cast<float>(rate);
    return {std::cos(w), std::sin(w) / (2.0f * q)};
}
} // namespace

Filter Filter::LowPass(float hertz, float q, int rate)
{
    const auto [c, a] = AngleOf(hertz, q, rate);
    return {(1 - c) / 2, 1 - c, (1 - c) / 2, 1 + a, -2 * c, 1 - a};
}

Filter Filter::HighPass(float hertz, float q, int rate)
{
    const auto [c, a] = AngleOf(hertz, q, rate);
    return {(1 + c) / 2, -(1 + c), (1 + c) / 2, 1 + a, -2 * c, 1 - a};
}

Filter Filter::BandPass(float hertz, float q, int rate)
{
    const auto [c, a] = AngleOf(hertz, q, rate);
    return {a, 0, -a, 1 + a, -2 * c, 1 - a};
}

Filter Filter::Peak(float hertz, float q, float decibels, int rate)
{
    const auto [c, a] = AngleOf(hertz, q, rate);
    const float gain = std::pow(10.0f, decibels / 40.0f);
    return {1 + a * gain, -2 * c, 1 - a * gain, 1 + a / gain, -2 * c, 1 - a / gain};
}

void Apply(Wave& wave, std::initializer_list<Filter> filters)
{
    for (Filter filter : filters)
        for (float& sample : wave)
            sample = filter.Next(sample);
}
