#pragma once

#include "world/effect_random.h"
#include "world/particle.h"
#include "world/particle_colour.h"

#include <cmath>

// A round cloud rising from a point: dust or steam, depending on the parameters.
template <typename Params> ParticleBirth DustPuff(const Params& params, const Vector3& point, float radius)
{
    using namespace EffectRandom;
    ParticleBirth birth;
    birth.point = point;
    birth.velocity = {0, In(params.upwards), 0};
    birth.lifetime = In(params.life);
    birth.size = In(params.size) * radius;
    birth.growth = In(params.grow) * std::sqrt(radius);
    birth.spin = Signed() * params.angleSpeed;
    birth.angle = Angle();
    birth.colour = Tinted(In(params.alpha));
    birth.cell = {8 + 2 * Index(2), 8 + 2 * Index(2), 2, 2};
    birth.fadePeak = params.fadePeak;
    return birth;
}
