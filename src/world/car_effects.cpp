#include "world/car_effects.h"

#include "core/units.h"
#include "physics/rigid_body.h"
#include "world/dust_puff.h"
#include "world/effect_random.h"
#include "world/ground_light.h"
#include "world/particle_colour.h"
#include "world/particle_manager.h"

#include <algorithm>
#include <cmath>

using namespace EffectRandom;

namespace
{
enum GroundKind
{
    DUST,
    DIRT,
    TIRE_SMOKE,
    SURFACE_DEBRIS,
    WATER,
    GROUND_KIND_COUNT,
};

ParticleCell GroundCell(int kind)
{
    switch (kind)
    {
    case DUST:
        return {10 + Index(2), Index(2), 1, 1};
    case DIRT:
        return {2 * Index(2), 8 + 2 * Index(2), 2, 2};
    case TIRE_SMOKE:
        return {8 + 2 * Index(2), 8 + 2 * Index(2), 2, 2};
    case SURFACE_DEBRIS:
        return {Index(4), Index(4), 1, 1};
    default:
        return {8 + 4 * Index(2), 12, 4, 4};
    }
}

// Darker in the shade. Spray is white, whatever the colour of the light.
uint32_t GroundColour(int kind, float alpha, const GroundLightRecord* light)
{
    const float sun = light ? static_cast<float>(light->sun) / 255.0f : 1.0f;
    return Scaled(kind == WATER ? White(alpha) : Tinted(alpha), sun * 0.7f + 0.3f);
}

float Dot4(const Vector4& a, const Vector4& b)
{
    return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
}

// How a tyre moves over the ground, as input for its effects.
Vector4 StateOf(const TyreEffectContact& contact, float speed)
{
    return {speed, std::abs(contact.lateralVelocity), std::abs(contact.slipVelocity), contact.combinedSlip};
}

float DrawUpGain(const TireEffectParams& params, const Vector4& state)
{
    const Vector4 &least = params.upGainFromStateMin, &more = params.upGainFromStateMaxMin;
    const Vector4 gain{least.x + Unit() * more.x, least.y + Unit() * more.y, least.z + Unit() * more.z,
                       least.w + Unit() * more.w};
    return Dot4(gain, state) + In(params.upGainConstant);
}

void EmitFromTire(const RigidBody& body, const TyreEffectContact& contact, int kind, float speed,
                  ViewMask views)
{
    const TireEffectParams& params = Effects().tire[kind];
    const Vector4 state = StateOf(contact, speed);
    const Range& range = params.probabilityRange;
    const float likely =
        std::min((Dot4(state, params.probabilityFromState) - range.x) / (range.y - range.x), 1.0f);
    if (!(likely >= 0.0f) || Unit() > likely || Unit() >= params.masterProbability)
        return;

    ParticleBirth birth;
    birth.size = In(params.size);
    birth.point = TransformPoint(contact.wheelPosition + Vector3{Signed() * 0.05f, birth.size, 0}, body.pose);

    // Opposite to the tyre's slide, within 10 degrees.
    const float slide = 0.3f * std::hypot(contact.lateralVelocity, contact.slipVelocity) * params.slip;
    const float angle = std::atan2(-contact.slipVelocity, contact.lateralVelocity) + Signed() * 10 * kDegree;
    const float outward = In(params.outwardsVelocity) + std::cos(angle) * slide;
    birth.velocity =
        body.pose.Row(2) * (std::sin(angle) * slide) + body.pose.Row(0) * (outward * contact.side) +
        contact.contactNormal * DrawUpGain(params, state) +
        In(params.followRotational) * Cross(body.angularVelocity, birth.point - body.Position()) +
        In(params.followLinear) * body.linearVelocity;
    birth.acceleration = {0, -params.gravity, 0};
    birth.lifetime = In(params.lifetime);
    birth.growth = In(params.grow);
    birth.spin = Signed() * params.angleSpeed;
    birth.angle = static_cast<int>(std::lrint(In(params.startAngle) * (1024.0f / 360.0f))) & 1023;
    birth.colour = GroundColour(kind, likely * params.alpha, contact.light);
    birth.cell = GroundCell(kind);
    birth.fadePeak = params.fadePeak;
    ParticleManager::AddParticle(birth, views);
}

Vector3 InPipe(const Matrix4& frame, float spread)
{
    return TransformPoint({Signed() * spread, Signed() * spread, 0}, frame);
}

// The parts all flames share.
ParticleBirth FlameBirth(const FlameParams& params, const Matrix4& frame, float spread,
                         const Vector3& velocity)
{
    const float turbulence =
        params.minTurbulence + params.addSpeedTurbulence * Length(velocity) + params.addLoadTurbulence;
    ParticleBirth birth;
    birth.point = InPipe(frame, spread);
    birth.velocity = velocity - (params.minVelocity + Unit() * params.addLoadVelocity) * frame.Row(2);
    birth.acceleration = Vector3{Unit(), Unit(), Unit()} * turbulence;
    birth.spin = Signed() * params.angleSpeed;
    birth.angle = Angle();
    birth.colour = Tinted(1.0f);
    birth.fadePeak = params.fadePeak;
    birth.damping = params.damping;
    return birth;
}

// How much the car's speed affects fire and smoke, 0 to 1.
float SpeedFactor(const BurnParams& params, const Vector3& velocity)
{
    const float least = params.smokeSpeedFalloff.x * params.smokeSpeedFalloff.x;
    const float most = params.smokeSpeedFalloff.y * params.smokeSpeedFalloff.y;
    const float square = LengthSq(velocity);
    return square >= most ? 1.0f : square <= least ? 0.0f : (square - least) / (most - least);
}

void EmitBurnSmoke(const Vector3& point, const Vector3& velocity, float radius, float amount, float speed,
                   ViewMask views)
{
    const BurnParams& params = Effects().burn;
    // The worse the fire, the darker the smoke.
    const float tone = At(params.smokeToneRange, std::clamp(2.0f - 2.0f * amount, 0.0f, 1.0f));
    const float alpha = At(params.smokeAlpha, amount) * (1.0f - params.smokeSpeedFade * speed);
    for (int i = 0; i < params.smokeIterations; ++i)
    {
        const float unit = Unit(), large = unit * unit;
        ParticleBirth birth;
        birth.point = point + Vector3{Signed(), 0, Signed()} * radius;
        birth.velocity = {
            velocity.x, (In(params.smokeUpVelocity) + velocity.y) * (1.0f + params.smokeSpeedQuicken * speed),
            velocity.z};
        birth.acceleration = {Signed() * params.smokeSpread, In(params.smokeAccelVelocity),
                              Signed() * params.smokeSpread};
        birth.lifetime = At(params.smokeLife, large) * (1.0f - speed + params.smokeSpeedLife * speed);
        birth.size = radius * At(params.smokeSizePerRadius, large);
        birth.growth = At(params.smokeGrow, large);
        birth.spin = Signed() * params.smokeAngleSpeed;
        birth.angle = Angle();
        birth.colour = Scaled(Tinted(alpha), tone);
        birth.cell = {4 + 2 * Index(2), 2 * Index(2), 2, 2};
        birth.fadePeak = 0.5f;
        ParticleManager::AddParticle(birth, views);
    }
}

void EmitBurnFire(const Vector3& point, const Vector3& velocity, float radius, float speed, ViewMask views)
{
    const BurnParams& params = Effects().burn;
    const float alpha = In(params.fireAlpha) * (1.0f - params.fireSpeedFade * speed);
    for (int i = 0; i < params.fireIterations; ++i)
    {
        ParticleBirth birth;
        birth.point = point + Vector3{Signed(), 0, Signed()} * radius;
        birth.velocity = {velocity.x, In(params.fireUpVelocity) * (1.0f + params.fireSpeedQuicken * speed),
                          velocity.z};
        birth.lifetime = In(params.fireLife) * (1.0f - speed + params.fireSpeedLife * speed);
        birth.size = radius * In(params.fireSizePerRadius);
        birth.growth = params.fireGrow;
        birth.spin = Signed() * params.fireAngleSpeed;
        birth.angle = Angle();
        birth.colour = White(alpha);
        birth.cell = {8 + 2 * Index(2), 2, 2, 2};
        birth.fadePeak = 0.05f;
        ParticleManager::AddParticle(birth, views);
    }
}
} // namespace

void EmitTireEffect(const RigidBody& body, std::span<const TyreEffectContact> contacts)
{
    const ViewMask views = ParticleManager::FindSeeingViews(body.Position(), 1.0f);
    if (views == 0)
        return;
    const float speed = Length(body.linearVelocity);
    for (const TyreEffectContact& contact : contacts)
        for (int kind : {DUST, DIRT, TIRE_SMOKE, WATER})
            if ((contact.kinds & 1u << kind) != 0)
                EmitFromTire(body, contact, kind, speed, views);
}

void EmitBodyEffect(const RigidBody& body, const CollisionContact& contact, uint32_t kinds,
                    const GroundLightRecord& light)
{
    const ViewMask views = ParticleManager::FindSeeingViews(body.Position(), 1.0f);
    if (views == 0)
        return;
    const float speed = Length(body.linearVelocity);
    const float hit = std::abs(contact.impulse * body.inverseMass);
    for (int kind = 0; kind < GROUND_KIND_COUNT; ++kind)
    {
        const BodyDustParams& params = Effects().body[kind];
        const bool isHard = speed > params.minEmitAtSpeed || hit > params.minEmitAtSpeed;
        if ((kinds & 1u << kind) == 0 || !params.enabled || !isHard || Unit() > params.probability)
            continue;
        ParticleBirth birth;
        birth.point = TransformPoint(contact.position, body.pose);
        const float upwards = (hit + speed) * params.upwardsPerVelocity + In(params.upwardsBase);
        birth.velocity = Vector3{Signed() * params.spread, upwards, Signed() * params.spread} +
                         In(params.followLinear) * body.linearVelocity;
        birth.acceleration = {0, -params.gravity, 0};
        birth.lifetime = In(params.lifetime);
        birth.size = In(params.size);
        birth.growth = In(params.grow);
        birth.spin = Signed() * params.angleSpeed;
        birth.angle = Angle();
        birth.colour = GroundColour(kind, params.alpha, &light);
        birth.cell = GroundCell(kind);
        birth.fadePeak = params.fadePeak;
        ParticleManager::AddParticle(birth, views);
    }
}

void EmitExhaust(const Matrix4& frame, float spread, const Vector3& velocity, float load)
{
    const FlameParams& params = Effects().exhaust;
    const float size = In(params.size);
    const ViewMask views = ParticleManager::FindSeeingViews(frame.Translation(), size);
    if (views == 0 || Unit() > params.probability * load)
        return;
    const float turbulence =
        params.minTurbulence + params.addSpeedTurbulence * Length(velocity) + params.addLoadTurbulence * load;
    ParticleBirth birth;
    birth.point = InPipe(frame, spread);
    birth.velocity = velocity - (params.minVelocity + Unit() * params.addLoadVelocity * load) * frame.Row(2);
    birth.acceleration = SignedVector() * turbulence;
    birth.lifetime = In(params.lifetime);
    birth.size = size;
    birth.growth = In(params.grow);
    birth.spin = Signed() * params.angleSpeed;
    birth.angle = Angle();
    birth.colour = Scaled(Tinted(params.minAlpha + params.addLoadAlpha * load), 2.0f - load);
    birth.cell = {4 + 2 * Index(2), 12 + 2 * Index(2), 2, 2};
    birth.fadePeak = params.fadePeak;
    birth.damping = params.damping;
    ParticleManager::AddParticle(birth, views);
}

void EmitBackFire(const Matrix4& frame, float spread, const Vector3& velocity, BackFireSet set)
{
    const FlameParams& params = Effects().flames[set];
    const float size = In(params.size);
    const ViewMask views = ParticleManager::FindSeeingViews(frame.Translation(), size);
    for (int i = 0; views != 0 && i < params.count; ++i)
    {
        ParticleBirth birth = FlameBirth(params, frame, spread, velocity);
        birth.lifetime = In(params.lifetime);
        birth.size = size;
        birth.growth = In(params.grow);
        birth.cell = {4 + Index(2), set == BACKFIRE ? 8 : 9, 1, 1};
        ParticleManager::AddParticle(birth, views);
    }
}

void EmitJet(const Matrix4& frame, float spread, float intensity, const Vector3& velocity)
{
    const FlameParams& params = Effects().flames[2];
    intensity = std::clamp(intensity, 0.0f, 1.0f);
    const float size = In(params.size);
    const ViewMask views = ParticleManager::FindSeeingViews(frame.Translation(), size);
    // Without intensity a flame would have no lifetime.
    for (int i = 0; views != 0 && intensity > 0.0f && i < params.count; ++i)
    {
        ParticleBirth birth = FlameBirth(params, frame, spread, velocity);
        birth.lifetime = In(params.lifetime) * intensity;
        birth.size = size;
        birth.growth = In(params.grow) * intensity;
        birth.cell = {4 + Index(2), 9, 1, 1};
        ParticleManager::AddParticle(birth, views);
    }
}

void EmitBurn(const Vector3& firePoint, const Vector3& smokePoint, const Vector3& velocity, float radius,
              float amount)
{
    const BurnParams& params = Effects().burn;
    const ViewMask views = ParticleManager::FindSeeingViews(smokePoint, params.smokeSizePerRadius.y * radius);
    if (views == 0)
        return;
    amount = std::clamp(amount + Signed() * params.amountRandomize, 0.0f, 1.0f);
    const float speed = SpeedFactor(params, velocity);
    if (Unit() < amount)
        EmitBurnSmoke(smokePoint, velocity, radius, amount, speed, views);
    if (amount > params.fireStartThreshold)
        EmitBurnFire(firePoint, velocity, radius, speed, views);
}

void EmitVapor(const Vector3& point)
{
    const VaporParams& params = Effects().vapor;
    const ViewMask views = ParticleManager::FindSeeingViews(point, 1.0f);
    if (views == 0)
        return;
    ParticleBirth birth = DustPuff(params, point, In(params.radiusRange));
    birth.acceleration = {0, -0.3f * In(params.upwards), 0};
    ParticleManager::AddParticle(birth, views);
}
