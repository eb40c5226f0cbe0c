#include "vehicle/damage_settings.h"

namespace
{
// Maps a value of one of the three sources.
MappedProperty Row(const char* name, DamageSource DamageSettings::*source, float DamageSource::*value)
{
    // Member pointers are offsets in this ABI.
    const auto offset = std::bit_cast<std::ptrdiff_t>(source) + std::bit_cast<std::ptrdiff_t>(value);
    return {name, PropertyCodeOf<float>(), reinterpret_cast<void*>(offset)};
}

const MappedProperty kRows[] = {
    Mapped("PlayerDamageRate", &DamageSettings::playerRate),
    Mapped("VisualDamageScale", &DamageSettings::visualScale),
    Row("CarVisualDurabilityDamageScale", &DamageSettings::car, &DamageSource::visualDurability),
    Row("ObjVisualDurabilityDamageScale", &DamageSettings::object, &DamageSource::visualDurability),
    Row("EnvVisualDurabilityDamageScale", &DamageSettings::track, &DamageSource::visualDurability),
    Row("CarDamageScale", &DamageSettings::car, &DamageSource::scale),
    Row("ObjDamageScale", &DamageSettings::object, &DamageSource::scale),
    Row("EnvDamageScale", &DamageSettings::track, &DamageSource::scale),
    Row("CarDurabilityDamageScale", &DamageSettings::car, &DamageSource::durability),
    Row("ObjDurabilityDamageScale", &DamageSettings::object, &DamageSource::durability),
    Row("EnvDurabilityDamageScale", &DamageSettings::track, &DamageSource::durability),
    Row("CarArmor", &DamageSettings::car, &DamageSource::armor),
    Row("ObjArmor", &DamageSettings::object, &DamageSource::armor),
    Row("EnvArmor", &DamageSettings::track, &DamageSource::armor),
    Row("CarDurabilityArmor", &DamageSettings::car, &DamageSource::durabilityArmor),
    Row("ObjDurabilityArmor", &DamageSettings::object, &DamageSource::durabilityArmor),
    Row("EnvDurabilityArmor", &DamageSettings::track, &DamageSource::durabilityArmor),
    Mapped("BodyDamageRate", &DamageSettings::bodyRate),
    Mapped("EngineDamageRate", &DamageSettings::engineRate),
    Mapped("TireDamageRate", &DamageSettings::tireRate),
    Mapped("TireReleaseTolerance", &DamageSettings::tireReleaseTolerance),
    Row("CarRagdollDamageScale", &DamageSettings::car, &DamageSource::ragdollScale),
    Row("ObjRagdollDamageScale", &DamageSettings::object, &DamageSource::ragdollScale),
    Row("EnvRagdollDamageScale", &DamageSettings::track, &DamageSource::ragdollScale),
    Row("CarRagdollDurabilityDamageScale", &DamageSettings::car, &DamageSource::ragdollDurability),
    Row("ObjRagdollDurabilityDamageScale", &DamageSettings::object, &DamageSource::ragdollDurability),
    Row("EnvRagdollDurabilityDamageScale", &DamageSettings::track, &DamageSource::ragdollDurability),
    Mapped("RagdollSideLaunchTolerance", &DamageSettings::sideLaunchTolerance),
    Mapped("RagdollFrontalLaunchTolerance", &DamageSettings::frontalLaunchTolerance),
    Mapped("RagdollEjectVel", &DamageSettings::ejectVelocity),
    Mapped("SmokeMinDamage", &DamageSettings::smokeMinDamage),
    Mapped("SmokeAmountRange", &DamageSettings::smokeRange),
    Mapped("SmokeWreckedAmount", &DamageSettings::smokeWrecked),
    kMappedEnd,
};

DamageSettings DerbyDefaults()
{
    DamageSettings settings;
    settings.tireReleaseTolerance = 0.5f;
    return settings;
}
} // namespace

DamageTables::DamageTables()
    : derby_(DerbyDefaults()), raceTable_("Settings.RaceDamage", kRows, &race_),
      derbyTable_("Settings.DerbyDamage", kRows, &derby_)
{
}

std::shared_ptr<const DamageTables> DamageTables::Acquire()
{
    static std::weak_ptr<const DamageTables> shared;
    std::shared_ptr<const DamageTables> tables = shared.lock();
    if (!tables)
        shared = tables = std::make_shared<const DamageTables>();
    return tables;
}
