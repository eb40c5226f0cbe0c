#include "world/effect_sets.h"

namespace
{
EffectSets sets;

const MappedProperty kFlameRows[] = {
    Mapped("Count", &FlameParams::count),
    Mapped("MinScreenSize", &FlameParams::minScreenSize),
    Mapped("Propability", &FlameParams::probability), // misspelt keys stay: existing data has them
    Mapped("Lifetime", &FlameParams::lifetime),
    Mapped("AngleSpeed", &FlameParams::angleSpeed),
    Mapped("Size", &FlameParams::size),
    Mapped("Grow", &FlameParams::grow),
    Mapped("MinTurbulence", &FlameParams::minTurbulence),
    Mapped("AddSpeedTurbulence", &FlameParams::addSpeedTurbulence),
    Mapped("AddLoadTurbulence", &FlameParams::addLoadTurbulence),
    Mapped("MinVelocity", &FlameParams::minVelocity),
    Mapped("AddLoadVelocity", &FlameParams::addLoadVelocity),
    Mapped("Damping", &FlameParams::damping),
    Mapped("MinAlpha", &FlameParams::minAlpha),
    Mapped("AddLoadAlpha", &FlameParams::addLoadAlpha),
    Mapped("FadePeak", &FlameParams::fadePeak),
    kMappedEnd,
};

const MappedProperty kTireSmokeRows[] = {
    Mapped("MinScreenSize", &TireSmokeParams::minScreenSize),
    Mapped("MinEmitAlpha", &TireSmokeParams::minEmitAlpha),
    Mapped("DelayDistance", &TireSmokeParams::delayDistance),
    Mapped("DelayTimeMs", &TireSmokeParams::delayTimeMs),
    Mapped("Spread", &TireSmokeParams::spread),
    Mapped("Upwards", &TireSmokeParams::upwards),
    Mapped("FollowEmitter", &TireSmokeParams::followEmitter),
    Mapped("Size", &TireSmokeParams::size),
    Mapped("Grow", &TireSmokeParams::grow),
    Mapped("Lifetime", &TireSmokeParams::lifetime),
    Mapped("AngleSpeed", &TireSmokeParams::angleSpeed),
    Mapped("Damping", &TireSmokeParams::damping),
    Mapped("Alpha", &TireSmokeParams::alpha),
    Mapped("FadePeak", &TireSmokeParams::fadePeak),
    kMappedEnd,
};

const MappedProperty kBlastRows[] = {
    Mapped("MinScreenSize", &BlastParams::minScreenSize),
    Mapped("Size", &BlastParams::size),
    Mapped("Grow", &BlastParams::grow),
    Mapped("Lifetime", &BlastParams::lifetime),
    Mapped("AngleSpeed", &BlastParams::angleSpeed),
    Mapped("Damping", &BlastParams::damping),
    Mapped("Alpha", &BlastParams::alpha),
    Mapped("FadePeak", &BlastParams::fadePeak),
    Mapped("NumRingParticles", &BlastParams::numRingParticles),
    Mapped("NumFirePerTick", &BlastParams::numFirePerTick),
    Mapped("FireOffsetByTime", &BlastParams::fireOffsetByTime),
    Mapped("FireVelocity", &BlastParams::fireVelocity),
    Mapped("BlastSpeed", &BlastParams::blastSpeed),
    Mapped("UnitBlastForce", &BlastParams::unitBlastForce),
    Mapped("RingLife", &BlastParams::ringLife),
    Mapped("RingGrow", &BlastParams::ringGrow),
    Mapped("SmokeCount", &BlastParams::smokeCount),
    Mapped("SmokeSize", &BlastParams::smokeSize),
    Mapped("SmokeLife", &BlastParams::smokeLife),
    Mapped("SmokeGrow", &BlastParams::smokeGrow),
    Mapped("SmokeUpwards", &BlastParams::smokeUpwards),
    Mapped("SmokeAlpha", &BlastParams::smokeAlpha),
    Mapped("SmokeFadePeak", &BlastParams::smokeFadePeak),
    Mapped("SmokeDampen", &BlastParams::smokeDampen),
    Mapped("Physics", &BlastParams::physics),
    kMappedEnd,
};

const MappedProperty kPuffRows[] = {
    Mapped("Spacing", &PuffParams::spacing),
    Mapped("Spread", &PuffParams::spread),
    Mapped("Follow", &PuffParams::follow),
    Mapped("SizePerRadius", &PuffParams::sizePerRadius),
    Mapped("Grow", &PuffParams::grow),
    Mapped("Lifetime", &PuffParams::lifetime),
    Mapped("AngleSpeed", &PuffParams::angleSpeed),
    Mapped("Damping", &PuffParams::damping),
    Mapped("Alpha", &PuffParams::alpha),
    Mapped("FadePeak", &PuffParams::fadePeak),
    Mapped("AccelerationY", &PuffParams::accelerationY),
    Mapped("ColorRange", &PuffParams::colorRange),
    kMappedEnd,
};

const MappedProperty kWaterSplashRows[] = {
    Mapped("NumParticles", &WaterSplashParams::numParticles),
    Mapped("SplashRadius", &WaterSplashParams::splashRadius),
    Mapped("Gravity", &WaterSplashParams::gravity),
    Mapped("VelocityUp", &WaterSplashParams::velocityUp),
    Mapped("VelocitySpread", &WaterSplashParams::velocitySpread),
    Mapped("Size", &WaterSplashParams::size),
    Mapped("Grow", &WaterSplashParams::grow),
    Mapped("Lifetime", &WaterSplashParams::lifetime),
    Mapped("Alpha", &WaterSplashParams::alpha),
    Mapped("AngleSpeed", &WaterSplashParams::angleSpeed),
    Mapped("Fade peak", &WaterSplashParams::fadePeak),
    Mapped("Damping", &WaterSplashParams::damping),
    Mapped("RingSpeed", &WaterSplashParams::ringSpeed),
    Mapped("RingSize", &WaterSplashParams::ringSize),
    Mapped("RingGrow", &WaterSplashParams::ringGrow),
    Mapped("RingLifetime", &WaterSplashParams::ringLifetime),
    Mapped("PeakVolumeAtForce", &WaterSplashParams::peakVolumeAtForce),
    kMappedEnd,
};

const MappedProperty kShardRows[] = {
    Mapped("CountPerHitVelocity", &ShardParams::countPerHitVelocity),
    Mapped("MinCount", &ShardParams::minCount),
    Mapped("MaxCount", &ShardParams::maxCount),
    Mapped("Size", &ShardParams::size),
    Mapped("Life", &ShardParams::life),
    Mapped("Gravity", &ShardParams::gravity),
    Mapped("AngleSpeed", &ShardParams::angleSpeed),
    kMappedEnd,
};

const MappedProperty kBurnRows[] = {
    Mapped("FireStartThreshold", &BurnParams::fireStartThreshold),
    Mapped("FireIterations", &BurnParams::fireIterations),
    Mapped("FireRadius", &BurnParams::fireRadius),
    Mapped("FireSizePerRadius", &BurnParams::fireSizePerRadius),
    Mapped("FireUpVelocity", &BurnParams::fireUpVelocity),
    Mapped("FireAlpha", &BurnParams::fireAlpha),
    Mapped("FireAngleSpeed", &BurnParams::fireAngleSpeed),
    Mapped("FireLife", &BurnParams::fireLife),
    Mapped("FireGrow", &BurnParams::fireGrow),
    Mapped("SmokeIterations", &BurnParams::smokeIterations),
    Mapped("SmokeSpread", &BurnParams::smokeSpread),
    Mapped("SmokeLife", &BurnParams::smokeLife),
    Mapped("SmokeSizePerRadius", &BurnParams::smokeSizePerRadius),
    Mapped("SmokeGrow", &BurnParams::smokeGrow),
    Mapped("SmokeAngleSpeed", &BurnParams::smokeAngleSpeed),
    Mapped("SmokeUpVelocity", &BurnParams::smokeUpVelocity),
    Mapped("SmokeAccelVelocity", &BurnParams::smokeAccelVelocity),
    Mapped("SmokeAlpha", &BurnParams::smokeAlpha),
    Mapped("SmokeToneRange", &BurnParams::smokeToneRange),
    Mapped("SmokeSpeedFalloff", &BurnParams::smokeSpeedFalloff),
    Mapped("FireSpeedFade", &BurnParams::fireSpeedFade),
    Mapped("FireSpeedLife", &BurnParams::fireSpeedLife),
    Mapped("FireSpeedQuicken", &BurnParams::fireSpeedQuicken),
    Mapped("AmountRandomize", &BurnParams::amountRandomize),
    Mapped("SmokeSpeedFade", &BurnParams::smokeSpeedFade),
    Mapped("SmokeSpeedLife", &BurnParams::smokeSpeedLife),
    Mapped("SmokeSpeedQuicken", &BurnParams::smokeSpeedQuicken),
    kMappedEnd,
};

const MappedProperty kStreakRows[] = {
    Mapped("AmountScale", &StreakParams::amountScale),
    Mapped("Size", &StreakParams::size),
    Mapped("Life", &StreakParams::life),
    Mapped("RandomPos", &StreakParams::randomPos),
    Mapped("NormalVelocityMul", &StreakParams::normalVelocityMul),
    Mapped("UpVelocity", &StreakParams::upVelocity),
    Mapped("Backwards", &StreakParams::backwards),
    Mapped("CountPerHitVelocity", &StreakParams::countPerHitVelocity),
    Mapped("HitSpread", &StreakParams::hitSpread),
    Mapped("MoveInwards", &StreakParams::moveInwards),
    Mapped("VelocityInwards", &StreakParams::velocityInwards),
    Mapped("Gravity", &StreakParams::gravity),
    Mapped("MaxScratchIterations", &StreakParams::maxScratchIterations),
    Mapped("ExplosionMul", &StreakParams::explosionMul),
    Mapped("MaxHitIterations", &StreakParams::maxHitIterations),
    kMappedEnd,
};

const MappedProperty kGlassRows[] = {
    Mapped("Count", &GlassParams::count),
    Mapped("Size", &GlassParams::size),
    Mapped("Life", &GlassParams::life),
    Mapped("Gravity", &GlassParams::gravity),
    Mapped("AngleSpeed", &GlassParams::angleSpeed),
    Mapped("NonAnimatedPropability", &GlassParams::nonAnimatedProbability),
    kMappedEnd,
};

const MappedProperty kCollisionDustRows[] = {
    Mapped("Spacing", &CollisionDustParams::spacing),
    Mapped("Spread", &CollisionDustParams::spread),
    Mapped("Follow", &CollisionDustParams::follow),
    Mapped("SizePerRadius", &CollisionDustParams::sizePerRadius),
    Mapped("Grow", &CollisionDustParams::grow),
    Mapped("Lifetime", &CollisionDustParams::lifetime),
    Mapped("AngleSpeed", &CollisionDustParams::angleSpeed),
    Mapped("Damping", &CollisionDustParams::damping),
    Mapped("Alpha", &CollisionDustParams::alpha),
    Mapped("FadePeak", &CollisionDustParams::fadePeak),
    Mapped("AccelerationY", &CollisionDustParams::accelerationY),
    Mapped("ColorRange", &CollisionDustParams::colorRange),
    Mapped("NormalVelocity", &CollisionDustParams::normalVelocity),
    Mapped("UpwardsPerGrow", &CollisionDustParams::upwardsPerGrow),
    kMappedEnd,
};

const MappedProperty kTireEffectRows[] = {
    Mapped("Size", &TireEffectParams::size),
    Mapped("Lifetime", &TireEffectParams::lifetime),
    Mapped("Grow", &TireEffectParams::grow),
    Mapped("StartAngle", &TireEffectParams::startAngle),
    Mapped("AngleSpeed", &TireEffectParams::angleSpeed),
    Mapped("Gravity", &TireEffectParams::gravity),
    Mapped("Alpha", &TireEffectParams::alpha),
    Mapped("FadePeak", &TireEffectParams::fadePeak),
    Mapped("UpGainFromStateMin", &TireEffectParams::upGainFromStateMin),
    Mapped("UpGainFromStateMaxMin", &TireEffectParams::upGainFromStateMaxMin),
    Mapped("UpGainConstant", &TireEffectParams::upGainConstant),
    Mapped("PropabilityFromState", &TireEffectParams::probabilityFromState),
    Mapped("PropabilityRange", &TireEffectParams::probabilityRange),
    Mapped("Slip", &TireEffectParams::slip),
    Mapped("FollowLinear", &TireEffectParams::followLinear),
    Mapped("FollowRotational", &TireEffectParams::followRotational),
    Mapped("OutwardsVelocity", &TireEffectParams::outwardsVelocity),
    Mapped("MasterPropability", &TireEffectParams::masterProbability),
    kMappedEnd,
};

const MappedProperty kBodyRows[] = {
    Mapped("Enabled", &BodyDustParams::enabled),
    Mapped("MinEmitAtSpeed", &BodyDustParams::minEmitAtSpeed),
    Mapped("Propability", &BodyDustParams::probability),
    Mapped("Size", &BodyDustParams::size),
    Mapped("Lifetime", &BodyDustParams::lifetime),
    Mapped("Grow", &BodyDustParams::grow),
    Mapped("AngleSpeed", &BodyDustParams::angleSpeed),
    Mapped("Gravity", &BodyDustParams::gravity),
    Mapped("Alpha", &BodyDustParams::alpha),
    Mapped("FadePeak", &BodyDustParams::fadePeak),
    Mapped("UpwardsBase", &BodyDustParams::upwardsBase),
    Mapped("UpwardsPerVelocity", &BodyDustParams::upwardsPerVelocity),
    Mapped("FollowLinear", &BodyDustParams::followLinear),
    Mapped("Spread", &BodyDustParams::spread),
    kMappedEnd,
};

const MappedProperty kObjectDustRows[] = {
    Mapped("HitVelocityThreshold", &ObjectDustParams::hitVelocityThreshold),
    Mapped("Upwards", &ObjectDustParams::upwards),
    Mapped("ObjectRadiusFactor", &ObjectDustParams::objectRadiusFactor),
    Mapped("ObjectImpactFactor", &ObjectDustParams::objectImpactFactor),
    Mapped("RadiusRange", &ObjectDustParams::radiusRange),
    Mapped("Size", &ObjectDustParams::size),
    Mapped("Grow", &ObjectDustParams::grow),
    Mapped("Life", &ObjectDustParams::life),
    Mapped("AngleSpeed", &ObjectDustParams::angleSpeed),
    Mapped("Alpha", &ObjectDustParams::alpha),
    Mapped("FadePeak", &ObjectDustParams::fadePeak),
    kMappedEnd,
};

const MappedProperty kObjectSparkRows[] = {
    Mapped("HitVelocityThreshold", &ObjectSparkParams::hitVelocityThreshold),
    Mapped("AmountScale", &ObjectSparkParams::amountScale),
    Mapped("MaxCount", &ObjectSparkParams::maxCount),
    Mapped("Upwards", &ObjectSparkParams::upwards),
    Mapped("Size", &ObjectSparkParams::size),
    Mapped("Life", &ObjectSparkParams::life),
    Mapped("RandomPos", &ObjectSparkParams::randomPos),
    Mapped("HitSpread", &ObjectSparkParams::hitSpread),
    kMappedEnd,
};

const MappedProperty kObjectDebrisRows[] = {
    Mapped("MinScreenSize", &ObjectDebrisParams::minScreenSize),
    Mapped("CountPerVolume", &ObjectDebrisParams::countPerVolume),
    Mapped("MinCount", &ObjectDebrisParams::minCount),
    Mapped("MaxCount", &ObjectDebrisParams::maxCount),
    Mapped("Size", &ObjectDebrisParams::size),
    Mapped("Life", &ObjectDebrisParams::life),
    Mapped("Upwards", &ObjectDebrisParams::upwards),
    Mapped("Gravity", &ObjectDebrisParams::gravity),
    Mapped("AngleSpeed", &ObjectDebrisParams::angleSpeed),
    Mapped("BaseSpreadVelocity", &ObjectDebrisParams::baseSpreadVelocity),
    kMappedEnd,
};

const MappedProperty kVaporRows[] = {
    Mapped("Upwards", &VaporParams::upwards),
    Mapped("RadiusRange", &VaporParams::radiusRange),
    Mapped("Size", &VaporParams::size),
    Mapped("Grow", &VaporParams::grow),
    Mapped("Life", &VaporParams::life),
    Mapped("AngleSpeed", &VaporParams::angleSpeed),
    Mapped("Alpha", &VaporParams::alpha),
    Mapped("FadePeak", &VaporParams::fadePeak),
    kMappedEnd,
};

struct Set
{
    const char* path;
    const MappedProperty* rows;
    void* variables;
};

const Set kSets[] = {
    {"Data.Effect.Exhaust", kFlameRows, &sets.exhaust},
    {"Data.Effect.BackFire", kFlameRows, &sets.flames[0]},
    {"Data.Effect.Nitro", kFlameRows, &sets.flames[1]},
    {"Data.Effect.Jet", kFlameRows, &sets.flames[2]},
    {"Data.Effect.TireSmoke", kTireSmokeRows, &sets.tireSmoke},
    {"Data.Effect.Blast", kBlastRows, &sets.blast},
    {"Data.Effect.SmokeTrail", kPuffRows, &sets.smokeTrail},
    {"Data.Effect.WaterSplash", kWaterSplashRows, &sets.waterSplash},
    {"Data.Effect.Debris", kShardRows, &sets.debris},
    {"Data.Effect.Burn", kBurnRows, &sets.burn},
    {"Data.Effect.Spark", kShardRows, &sets.spark},
    {"Data.Effect.Streak", kStreakRows, &sets.streak},
    {"Data.Effect.Glass", kGlassRows, &sets.glass[0]},
    {"Data.Effect.Glass2", kGlassRows, &sets.glass[1]},
    {"Data.Effect.GlassCarWindow", kGlassRows, &sets.glass[2]},
    {"Data.Effect.CollisionDust", kCollisionDustRows, &sets.collisionDust},
    {"Data.Effect.Fire", kPuffRows, &sets.fire},
    {"Data.Effect.Tire.Dust", kTireEffectRows, &sets.tire[0]},
    {"Data.Effect.Tire.Dirt", kTireEffectRows, &sets.tire[1]},
    {"Data.Effect.Tire.TireSmoke", kTireEffectRows, &sets.tire[2]},
    {"Data.Effect.Tire.SurfaceDebris", kTireEffectRows, &sets.tire[3]},
    {"Data.Effect.Tire.Water", kTireEffectRows, &sets.tire[4]},
    {"Data.Effect.Body.Dust", kBodyRows, &sets.body[0]},
    {"Data.Effect.Body.Dirt", kBodyRows, &sets.body[1]},
    {"Data.Effect.Body.TireSmoke", kBodyRows, &sets.body[2]},
    {"Data.Effect.Body.SurfaceDebris", kBodyRows, &sets.body[3]},
    {"Data.Effect.Body.Water", kBodyRows, &sets.body[4]},
    {"Data.Effect.Object.Dust", kObjectDustRows, &sets.objectDust},
    {"Data.Effect.Object.Spark", kObjectSparkRows, &sets.objectSpark},
    {"Data.Effect.Object.Debris", kObjectDebrisRows, &sets.objectDebris[0]},
    {"Data.Effect.Object.DebrisStreaks", kObjectDebrisRows, &sets.objectDebris[1]},
    {"Data.Effect.Vapor", kVaporRows, &sets.vapor},
};
} // namespace

const EffectSets& Effects()
{
    return sets;
}

EffectSetBinding::EffectSetBinding()
{
    // A value missing in this database must not be left over from the last one.
    sets = {};
    for (const Set& set : kSets)
        tables_.emplace_back(set.path, set.rows, set.variables);
}
