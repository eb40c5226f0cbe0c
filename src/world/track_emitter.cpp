#include "world/track_emitter.h"

#include "core/fatal_error.h"
#include "core/units.h"
#include "world/effect_random.h"
#include "world/particle_manager.h"

#include <algorithm>
#include <cmath>
#include <numbers>

using namespace EffectRandom;

namespace
{
constexpr float kTurn = 2 * std::numbers::pi_v<float>;

const MappedProperty kDefinitionRows[] = {
    Mapped("Prefix", &EmitterDef::prefix),
    Mapped("BoundRadius", &EmitterDef::boundRadius),
    Mapped("Shape", &EmitterDef::shape),
    Mapped("Area", &EmitterDef::area),
    kMappedEnd,
};

const MappedProperty kFxRows[] = {
    Mapped("Enable", &EmitterFx::enable),
    Mapped("Count", &EmitterFx::count),
    Mapped("Propability", &EmitterFx::probability),
    Mapped("Size", &EmitterFx::size),
    Mapped("Grow", &EmitterFx::grow),
    Mapped("Lifetime", &EmitterFx::lifetime),
    Mapped("Billboard", &EmitterFx::billboard),
    Mapped("AngleSpeed1", &EmitterFx::angleSpeed1),
    Mapped("AngleSpeed2", &EmitterFx::angleSpeed2),
    Mapped("Velocity", &EmitterFx::velocity),
    Mapped("Spread", &EmitterFx::spread),
    Mapped("Gravity", &EmitterFx::gravity),
    Mapped("AccelerationMin", &EmitterFx::accelerationMin),
    Mapped("AccelerationMax", &EmitterFx::accelerationMax),
    Mapped("Damping", &EmitterFx::damping),
    Mapped("GlobalParticleColor", &EmitterFx::globalParticleColor),
    Mapped("ColorMin", &EmitterFx::colorMin),
    Mapped("ColorMax", &EmitterFx::colorMax),
    Mapped("FadePeak", &EmitterFx::fadePeak),
    Mapped("MappingU0", &EmitterFx::mappingU0),
    Mapped("MappingV0", &EmitterFx::mappingV0),
    Mapped("MappingWidth", &EmitterFx::mappingWidth),
    Mapped("MappingHeight", &EmitterFx::mappingHeight),
    Mapped("MappingColumns", &EmitterFx::mappingColumns),
    Mapped("MappingRows", &EmitterFx::mappingRows),
    Mapped("TextureAnimation", &EmitterFx::textureAnimation),
    Mapped("MinScreenSize", &EmitterFx::minScreenSize),
    kMappedEnd,
};

// Copies the current values, without sharing them.
void Read(PropertyDb& table, const MappedProperty* rows, void* variables)
{
    table.AddMappedTable("", rows, TABLE_PERSISTENT, variables);
    table.RemoveTable();
}

Vector4 Between(const Vector4& a, const Vector4& b, float part)
{
    return {std::lerp(a.x, b.x, part), std::lerp(a.y, b.y, part), std::lerp(a.z, b.z, part),
            std::lerp(a.w, b.w, part)};
}

uint32_t Packed(const Vector4& colour, const Vector4& light)
{
    const auto channel = [](float value, int shift)
    { return static_cast<uint32_t>(std::clamp(std::lrint(value * 255.0f), 0L, 255L)) << shift; };
    return channel(colour.w * light.w, 24) | channel(colour.x * light.x, 16) |
           channel(colour.y * light.y, 8) | channel(colour.z * light.z, 0);
}

// A random direction in a cone around the y axis.
Vector3 DrawDirection(const Vector2& spread)
{
    const float tilt = In(spread) * kDegree, azimuth = Unit() * kTurn;
    return {std::sin(azimuth) * std::sin(tilt), std::cos(tilt), std::cos(azimuth) * std::sin(tilt)};
}
} // namespace

std::vector<EmitterDef> EmitterDef::LoadAll()
{
    PropertyDb& all = *PropertyDb::GetRoot()->GetTable("Data.Effect.Emitter");
    std::vector<EmitterDef> definitions;
    for (int i = 0; i < all.GetNumChildren(); ++i)
    {
        PropertyDb& table = *all.GetChildByIndex(i);
        if (!table.HasTable("Fx1"))
            continue;
        EmitterDef& definition = definitions.emplace_back();
        Read(table, kDefinitionRows, &definition);
        Read(*table.GetTable("Fx1"), kFxRows, &definition.fx1);
        if (table.HasTable("Fx2"))
            Read(*table.GetTable("Fx2"), kFxRows, &definition.fx2);
        if (definition.shape < BOX || definition.shape > RING)
            FatalError("%s: Shape is 0 to 3, not %i", table.GetFullPath().c_str(), definition.shape);
    }
    return definitions;
}

const EmitterDef* EmitterInstance::FindDefinition(std::span<const EmitterDef> definitions,
                                                  const std::string& name)
{
    const auto found =
        std::ranges::find_if(definitions, [&](const EmitterDef& d) { return name.starts_with(d.prefix); });
    return found == definitions.end() ? nullptr : &*found;
}

void EmitterInstance::Step() const
{
    for (const EmitterFx* fx : {&definition_->fx1, &definition_->fx2})
        if (fx->enable && Unit() <= fx->probability)
            for (int i = 0; i < fx->count; ++i)
                Spawn(*fx);
}

// In the emitter's own frame.
Vector3 EmitterInstance::DrawPoint() const
{
    const Vector3& area = definition_->area;
    const auto radius = [&] { return area.x + Unit() * (area.y - area.x); };
    switch (definition_->shape)
    {
    case EmitterDef::BOX:
        return {area.x * Signed(), area.y * Signed(), area.z * Signed()};
    case EmitterDef::SHELL:
    {
        const float r = radius(), azimuth = Unit() * kTurn, polar = Unit() * kTurn / 2;
        return Vector3{std::cos(azimuth) * std::sin(polar), std::sin(azimuth) * std::sin(polar),
                       std::cos(polar)} *
               r;
    }
    case EmitterDef::RECTANGLE:
        return {area.x * Signed(), 0, area.y * Signed()};
    default:
    {
        const float r = radius(), azimuth = Unit() * kTurn;
        return {std::cos(azimuth) * r, 0, std::sin(azimuth) * r};
    }
    }
}

void EmitterInstance::Spawn(const EmitterFx& fx) const
{
    ParticleBirth birth;
    birth.point = TransformPoint(DrawPoint(), world_);
    const ViewMask views = ParticleManager::FindSeeingViews(birth.point, fx.size.y);
    if (views == 0)
        return;
    birth.size = In(fx.size);
    birth.growth = In(fx.grow);
    birth.lifetime = In(fx.lifetime);
    if (!fx.billboard)
    {
        birth.angle = Angle();
        birth.spin = In(Unit() < 0.5f ? fx.angleSpeed1 : fx.angleSpeed2);
    }
    birth.velocity = TransformDirection(DrawDirection(fx.spread) * In(fx.velocity), world_);
    const Vector3 acceleration = fx.accelerationMin + Unit() * (fx.accelerationMax - fx.accelerationMin);
    birth.acceleration = TransformDirection(acceleration, world_) - Vector3{0, fx.gravity, 0};
    birth.colour = Packed(Between(fx.colorMin, fx.colorMax, Unit()),
                          fx.globalParticleColor ? ParticleManager::GlobalColor() : Vector4{1, 1, 1, 1});
    const int column = Index(std::max(fx.mappingColumns, 1)), row = Index(std::max(fx.mappingRows, 1));
    birth.cell = {fx.mappingU0 + column * fx.mappingWidth, fx.mappingV0 + row * fx.mappingHeight,
                  fx.mappingWidth, fx.mappingHeight, fx.textureAnimation};
    birth.fadePeak = fx.fadePeak;
    birth.damping = fx.damping;
    ParticleManager::AddParticle(birth, views);
}
