#include "vehicle/car_damage.h"

#include "app/event_manager.h"
#include "app/settings.h"
#include "audio/collision_sounds.h"
#include "core/mersenne_twister.h"
#include "vehicle/car.h"
#include "vehicle/player.h"
#include "world/impact_effects.h"

#include <algorithm>

namespace
{
constexpr size_t kMostContacts = 64;
constexpr float kNever = 1e12f;
constexpr float kFlyingLean = 0.9424779f; // rad, lean of a driver thrown out

int PlayerOf(const Car* car)
{
    return car ? car->player.index : 0;
}

float Lessened(float scale, float durability, float byDurability)
{
    return scale * (1 - durability * byDurability);
}

// How much of an impact reaches a wheel at that distance: all of it up to half a metre, none beyond 1.5 m.
float ShareAt(float distanceSq)
{
    constexpr float kNear = 0.25f, kFar = 2.25f;
    if (distanceSq <= kNear)
        return 1.0f;
    const float t = (kFar - distanceSq) / (kFar - kNear);
    return t <= 0 ? 0.0f : t * t * (3 - 2 * t);
}

// Random numbers: Draw gives 0 to 1, DrawCentred -0.5 to 0.5.
float Draw()
{
    return SharedRandom().Draw() * 0x1p-32f;
}
float DrawCentred()
{
    return 0.5f - Draw();
}
} // namespace

// A contact, with its effect on this car.
struct CarDamage::Blow
{
    const DamageSource& source;
    float impulse; // N s; from another car, only the part that it caused
};

CarDamage::CarDamage(Car& car) : car_(car)
{
    frameContacts.reserve(kMostContacts);
    visual_.reserve(kMostContacts);
}

const DamageSettings& CarDamage::Settings() const
{
    if (!tables_)
        tables_ = DamageTables::Acquire();
    return tables_->For(car_.player.progressKind == PROGRESS_DERBY);
}

CarDamage::Blow CarDamage::Measure(const CollisionContact& contact) const
{
    const DamageSettings& settings = Settings();
    if (!contact.other)
        return {settings.track, contact.impulse};
    if (Car::Of(contact.other))
        return {settings.car, contact.impulse * contact.share};
    return {settings.object, contact.impulse};
}

void CarDamage::ProcessRagdollContacts()
{
    Ragdoll& driver = car_.driver;
    // The driver leaves through the car without touching it, and collides with it from then on.
    if (driver.isOut && driver.Body(SEGMENT_HEAD).ownerId == car_.body.ownerId &&
        !driver.OverlapsBody(car_.body))
        driver.SetBodyTag(0);
    for (const CollisionContact& contact : car_.ragdollContacts)
        ragdollImpact = std::max(ragdollImpact, contact.impulse * 0.02f);
}

void CarDamage::CollectFrameContacts()
{
    const size_t room = kMostContacts - frameContacts.size();
    const ContactArray& found = car_.bodyContacts;
    frameContacts.insert(frameContacts.end(), found.begin(), found.begin() + std::min(room, found.size()));
}

void CarDamage::ApplyCollisionDamage()
{
    if (bodyDeformed && refitGranted)
        RefitBoxes();
    if (!contactsGranted || frameContacts.empty())
        return;

    const DamageSettings& settings = Settings();
    const float durability = car_.params.durability;
    visual_ = frameContacts;
    for (CollisionContact& contact : visual_)
    {
        if (contact.impulse > strongestImpulse)
        {
            strongestImpulse = contact.impulse;
            strongestNormal = contact.normal;
        }
        const Blow blow = Measure(contact);
        contact.impulse =
            blow.impulse * Lessened(settings.visualScale, durability, blow.source.visualDurability);
    }
    TestEjection();

    if (CrashGroup* metal = car_.crashGroups.Body())
        bodyDeformed |= metal->DeformShifted(visual_, car_.model.centreOfMass);
    car_.parts.TakeContacts(visual_);
    BreakDentedGlass();

    for (const CollisionContact& contact : frameContacts)
        Harm(contact);
    car_.lights.BreakDented();
    frameContacts.clear();
}

// As this car crumples, others can get closer.
void CarDamage::RefitBoxes()
{
    bodyDeformed = false;
    const CrashGroup::Extent crushed = car_.crashGroups.Body()->GetBounds();
    const Vector3& origin = car_.model.centreOfMass;
    const float roof = crushed.roof - origin.y, front = crushed.front - origin.z,
                rear = crushed.rear - origin.z;
    for (Box* box :
         {&car_.model.boxes.full, &car_.model.boxes.bottomAndTop[0], &car_.model.boxes.bottomAndTop[1]})
    {
        Vector3 low = box->centre - box->half, high = box->centre + box->half;
        high.y = std::min(high.y, roof);
        high.z = std::min(high.z, front);
        low.z = std::max(low.z, rear);
        *box = {(low + high) * 0.5f, (high - low) * 0.5f};
    }
}

bool CarDamage::MayEject() const
{
    const Player& player = car_.player;
    if (car_.driver.isOut || player.trackReset.IsFading())
        return false;
    const bool isAllowed = GetSettings().game.ragdoll;
    switch (player.ejectionMode)
    {
    case EJECTION_CRASHES:
        return isAllowed;
    case EJECTION_DERBY: // also wrecks the car, even if its driver may not be thrown out
        return level >= 0.9f && (isAllowed || !player.IsOut());
    default:
        return false;
    }
}

// A frontal impact throws the driver through the windscreen; once a derby car is wrecked, one from any side
// does.
void CarDamage::TestEjection()
{
    if (!MayEject())
        return;
    const DamageSettings& settings = Settings();
    const Player& player = car_.player;
    const bool isDerby = player.ejectionMode == EJECTION_DERBY;
    const float mass = car_.body.mass;
    const float side = isDerby && level >= 1.0f ? settings.sideLaunchTolerance * mass : kNever;
    const float front = settings.frontalLaunchTolerance * mass;
    for (const CollisionContact& contact : frameContacts)
    {
        const Blow blow = Measure(contact);
        const float launch = blow.impulse * Lessened(blow.source.ragdollScale, car_.params.durability,
                                                     blow.source.ragdollDurability);
        if (launch <= side && -launch * contact.normal.z <= front)
            continue;
        if (isDerby && !player.IsOut()) // Player::Wreck then throws the driver out
            player.Tell(EVENT_PLAYER_WRECKED, PlayerOf(Car::Of(contact.other)));
        else
            player.Tell(EVENT_PLAYER_THROWN_OUT, EventFloat(launch * settings.ejectVelocity / mass));
        return;
    }
}

void CarDamage::BreakDentedGlass()
{
    bool isFirst = true; // for a single sound
    for (int slot = 0; slot < static_cast<int>(car_.windows.slots.size()); ++slot)
        if (car_.windows.IsDented(slot) && BreakWindow(slot, isFirst))
            isFirst = false;
}

void CarDamage::Harm(const CollisionContact& contact)
{
    const DamageSettings& settings = Settings();
    const Blow blow = Measure(contact);
    const float durability = car_.params.durability, mass = car_.body.mass;
    const float scale = Lessened(blow.source.scale, durability, blow.source.durability);
    const float harm = blow.impulse * scale;
    if (harm < scale * (blow.source.armor + durability * blow.source.durabilityArmor) * mass)
        return;

    const Player& player = car_.player;
    const float rate =
        (player.GetType() == PLAYERTYPE_AI ? 1.0f
                                           : settings.playerRate * GetSettings().rules.playerDamageRate) *
        player.damageMultiplier * 0.001f / mass;
    const float before = level;
    level = std::min(1.0f, level + harm * rate * settings.bodyRate);
    BendWheels(contact, harm * rate * settings.tireRate);
    if (player.isOverLine)
        return;

    const Car* other = Car::Of(contact.other);
    const ProgressKind kind = player.progressKind;
    if (level > before && other && !other->player.IsOut() && kind >= PROGRESS_RACE && kind <= PROGRESS_DERBY)
        other->player.Tell(EVENT_PLAYER_DEALT_DAMAGE, EventFloat(level - before));
    if (level >= 1.0f && !player.IsOut() && (kind == PROGRESS_RACE || kind == PROGRESS_PONG_RACE))
        player.Tell(EVENT_PLAYER_WRECKED, PlayerOf(other));
}

void CarDamage::BendWheels(const CollisionContact& contact, float harm)
{
    for (int i = 0; i < 4; ++i)
    {
        Wheel& wheel = car_.wheels[i];
        const float share = ShareAt(LengthSq(contact.position - wheel.mountPoint));
        if (share == 0.0f)
            continue;
        wheel.alignment -= share * harm;
        if (wheel.alignment >= 0.0f)
            continue;
        wheel.alignment = 0.0f;
        const bool mayFallOff = lostWheel < 0 && !isReplayed && car_.player.GetType() != PLAYERTYPE_REMOTE;
        if (!mayFallOff || level < Settings().tireReleaseTolerance)
            continue;
        wheel.Detach();
        lostWheel = i;
    }
}

bool CarDamage::BreakWindow(int slot, bool withSound)
{
    if (!car_.windows.Break(slot))
        return false;
    if (withSound)
        CollisionSounds::Trigger(CollisionSounds::WINDSCREEN, car_.body);
    car_.emitters.EmitBodyPartDebris(slot);
    return true;
}

// A live throw gets its own seed, so that a replay can repeat it.
void CarDamage::BeginThrow(float angle, float ahead, const Vector3& velocity, float strength)
{
    if (!isReplayed)
    {
        const Matrix4& pose = car_.body.pose;
        ejection = {SharedRandom().Draw() % (kLastSeed + 1), {}, velocity, pose.Row(2), strength};
        MatrixRotationX(ejection.startPose, angle);
        MatrixMultiplyAffine(ejection.startPose, ejection.startPose, pose);
        ejection.startPose.SetTranslation(ejection.startPose.Translation() +
                                          ahead * (ejection.forward + Vector3{0, 1, 0}));
        ejectionPending = true;
    }
    SharedRandom().Seed(ejection.seed);
    PutDriverOut();
}

void CarDamage::EjectDriver(float strength)
{
    if (!GetSettings().game.ragdoll || car_.driver.isOut)
        return;
    BeginThrow(kFlyingLean, 0.2f, car_.body.linearVelocity, strength);
    const float aside = 0.1f * (1 - 2 * Draw()), ahead = 0.1f * (1 - 2 * Draw());
    Throw(ejection.velocity + Vector3{aside, 5, ahead} + ejection.strength * ejection.forward, 4.0f);
}

void CarDamage::LaunchDriver(float carPowerMul, float carPowerAdd, float powerMulLow, float powerMulHigh,
                             float angle)
{
    constexpr float kShareOfQuarterTurn = 0.63661975f;
    const float power =
        carPowerMul * (powerMulLow + (powerMulHigh - powerMulLow) * angle * kShareOfQuarterTurn);
    Matrix4 upwards;
    MatrixRotationX(upwards, -angle);
    const Vector3 direction = TransformDirection(upwards.Row(2), car_.body.pose);
    BeginThrow(kFlyingLean - angle, 0.5f,
               direction * (carPowerAdd + power * Length(car_.body.linearVelocity)), 0.0f);
    Throw(ejection.velocity, 0.0f);
}

void CarDamage::PutDriverOut()
{
    Ragdoll& driver = car_.driver;
    driver.SetPhysicsEnabled(false);
    driver.SetBodyTag(car_.body.ownerId);
    driver.SetRandomPose(ejection.startPose);
    driver.SetPhysicsEnabled(true);
}

// Head first.
void CarDamage::Throw(const Vector3& velocity, float spread)
{
    constexpr float kAhead[RAGDOLL_SEGMENTS] = {1.0f, 0.9f, 0.7f, 0.7f, 0.3f, 0.7f, 0.3f, 0, 0, 0, 0};
    for (int i = 0; i < RAGDOLL_SEGMENTS; ++i)
    {
        Vector3 own = velocity;
        if (spread > 0.0f)
            for (int axis = 0; axis < 3; ++axis)
                own[axis] += spread * DrawCentred();
        own += ejection.forward * ((1 + 3 * Draw()) * kAhead[i]);
        car_.driver.Body(static_cast<RagdollSegment>(i)).linearVelocity = own;
    }
    CollisionSounds::Trigger(car_.player.charType == 0 ? CollisionSounds::CRY_MAN
                                                       : CollisionSounds::CRY_WOMAN,
                             car_.driver.Body(SEGMENT_HEAD));
    BreakWindow(CarWindows::kWindscreen, true);
}

void CarDamage::Explode()
{
    constexpr float kSpeed = 8.0f; // m/s
    for (const auto& part : car_.parts)
    {
        if (part->state != PART_ATTACHED)
            continue;
        part->Release();
        const Vector3 away = car_.body.shape->box.centre - part->shape.box.centre;
        const float length = Length(away);
        part->body.linearVelocity = length > 1e-4f ? away * (kSpeed / length) : Vector3{0, kSpeed, 0};
    }
    TriggerExplosion(car_.body, 5000.0f, 5.0f, false);
}

void CarDamage::Repair()
{
    level = 0.0f;
    frameContacts.clear(); // impacts meant for the old metal
    bodyDeformed = false;
    car_.parts.Lock();
    if (CrashGroup* metal = car_.crashGroups.Body())
        metal->Restore();
    car_.model.boxes = car_.model.newBoxes;
    car_.body.shape->box = car_.model.newBoxes.full;
    for (Wheel& wheel : car_.wheels)
    {
        wheel.alignment = 1.0f;
        wheel.Attach();
    }
    lostWheel = -1;
    car_.drivetrain.engine.nitroReserve = 0.0f;
    car_.windows.Repair();
    car_.lights.Repair();
}

float CarDamage::GetSmokeAmount() const
{
    const DamageSettings& settings = Settings();
    if (car_.player.IsOut())
        return settings.smokeWrecked;
    if (level < settings.smokeMinDamage || settings.smokeMinDamage >= 1.0f)
        return 0.0f;
    const auto [least, most] = settings.smokeRange;
    return least + (most - least) * (level - settings.smokeMinDamage) / (1 - settings.smokeMinDamage);
}

void CarDamage::ClearRaceState()
{
    strongestImpulse = ragdollImpact = 0.0f;
    strongestNormal = {};
    ejectionPending = false;
}
