#include "vehicle/contact_history.h"

#include "app/event_ids.h"
#include "app/event_manager.h"
#include "app/race_status.h"
#include "audio/nitro_gain.h"
#include "core/wide_text.h"
#include "vehicle/car.h"
#include "vehicle/player.h"
#include "vehicle/player_settings.h"
#include "world/dynamic_object_set.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <utility>

namespace
{
constexpr float kLeastImpact = 0.1f; // m/s, to shake a camera
constexpr int kEpisodeGapMs = 200, kEpisodeMs = 500;
constexpr int32_t kRegenerationFrom = 5000; // race clock

// Shows how long a jump was once the car has landed.
void CallOutFlight(const Player& player, int flownMs)
{
    constexpr int kLongMs = 1000;
    const bool isSeen = player.GetType() == PLAYERTYPE_LOCAL && !GetRaceStatus().replay;
    if (flownMs < kLongMs || !isSeen || !player.bonusesAllowed || player.isDriverOut || player.IsOut())
        return;
    const std::u16string text = FormatWide(u"%d.%d s", flownMs / 1000, flownMs / 100 % 10);
    GetEventManager()->PostEvent(
        {.id = EVENT_PLAYER_BONUS_POPUP, .arg = player.index, .wideText = text.c_str()});
}
} // namespace

void ContactHistory::Clear()
{
    const int hit = objectsHit;
    *this = {};
    objectsHit = hit;
}

bool ContactHistory::TouchesGround(const Car& car)
{
    return std::ranges::any_of(car.bodyContacts, [](const CollisionContact& c) { return !c.other; }) ||
           std::ranges::any_of(car.wheels, [](const Wheel& wheel) { return wheel.contact.inContact; });
}

void ContactHistory::Update(Player& player, int frameMs)
{
    if (!TouchesGround(*player.car))
        airMs += frameMs;
    else
        CallOutFlight(player, std::exchange(airMs, 0));
    ReadContacts(player, frameMs);
    if (player.bonusesAllowed && !player.IsOut())
        CheckFlip(player);
    NameHits(player);
    if (player.nitroAllowed)
        EarnNitro(player, frameMs);
}

void ContactHistory::ReadContacts(const Player& player, int frameMs)
{
    given = taken = {};
    float strongest = 0.0f;
    for (const CollisionContact& contact : player.car->bodyContacts)
    {
        strongest = std::max(strongest, std::fabs(contact.impulse) * player.car->body.inverseMass);
        const Car* other = Car::Of(contact.other);
        if (other && !other->player.IsOut())
            CountHit(player, other->player, contact);
    }
    if (strongest > kLeastImpact)
        player.Tell(EVENT_PLAYER_IMPACT, EventFloat(strongest));

    for (Record& record : records_)
        if (player.raceClock + frameMs - record.last > kEpisodeGapMs ||
            player.raceClock + frameMs - record.first > kEpisodeMs)
            record.first = kNever;
}

// `share` is twice the other car's part of the closing speed. A driver deals only the speed that they brought
// into the hit.
void ContactHistory::CountHit(const Player& player, const Player& other, const CollisionContact& contact)
{
    const int number = other.Record();
    Record& record = records_[number];
    record.other = &other;
    record.last = player.raceClock;
    if (record.first == kNever)
    {
        record.first = player.raceClock;
        if (player.progressKind >= PROGRESS_DERBY)
            player.Tell(EVENT_PLAYER_CONTACT, other.index);
    }
    const float impulse = std::fabs(contact.impulse);
    given[number] = std::max(given[number], (2.0f - contact.share) * impulse * contact.other->inverseMass);
    const float speedTaken = contact.share * impulse * player.car->body.inverseMass;
    taken[number] = std::max(taken[number], speedTaken);

    const BonusSettings& bonus = GetPlayerSettings().bonus;
    for (const Merit merit : {FLIP, THROW, WRECK})
        if (speedTaken > bonus.credits[merit].minCrashVelocity)
        {
            record.strong[merit] = player.raceClock;
            culprits_[merit] = number;
        }
}

// Credits the player who last hit this one hard enough, and everybody who did so at about the same time.
void ContactHistory::Credit(const Player& player, Merit merit, EventId event)
{
    const int culprit = std::exchange(culprits_[merit], -1);
    const BonusSettings::Credit& rule = GetPlayerSettings().bonus.credits[merit];
    if (culprit < 0)
        return;
    const int32_t time = records_[culprit].strong[merit];
    if (player.raceClock - time > rule.contactThreshold)
        return;
    for (const Record& record : records_)
        if (std::abs(record.strong[merit] - time) <= rule.piggybackThreshold)
            record.other->Tell(event, player.index);
    for (Record& record : records_)
        record.strong[merit] = kNever;
}

void ContactHistory::CreditThrow(const Player& player)
{
    Credit(player, THROW, EVENT_PLAYER_RAGDOLLED);
}

void ContactHistory::CreditWreck(const Player& player)
{
    Credit(player, WRECK, EVENT_PLAYER_WRECKED_OTHER);
}

// From the wheels onto the roof. Lying on a side does not count.
void ContactHistory::CheckFlip(const Player& player)
{
    constexpr float kSteep = 0.7f;
    const float up = player.car->body.pose.Row(1).y;
    if (isUpsideDown_)
        isUpsideDown_ = up <= kSteep;
    else if (up < -kSteep)
    {
        isUpsideDown_ = true;
        Credit(player, FLIP, EVENT_PLAYER_SUPER_FLIP);
    }
}

void ContactHistory::NameHits(const Player& player) const
{
    const BonusSettings& bonus = GetPlayerSettings().bonus;
    for (int i = 0; i < kMaxPlayers; ++i)
    {
        if (given[i] < bonus.whammo)
            continue;
        const EventId name = given[i] >= bonus.blastOut   ? EVENT_PLAYER_BLAST_OUT
                             : given[i] >= bonus.powerHit ? EVENT_PLAYER_POWER_HIT
                                                          : EVENT_PLAYER_WHAMMO;
        player.Tell(name, i + 1);
    }
}

float ContactHistory::NitroFromHits() const
{
    const NitroSettings& nitro = GetPlayerSettings().nitro;
    float gain = 0.0f;
    for (const float speed : given)
        if (speed > nitro.carCrashMinVel)
            gain += std::min((speed - nitro.carCrashMinVel) / nitro.carCrashMaxVel, 1.0f) * 0.09f *
                    nitro.carCrashGain;
    return gain;
}

void ContactHistory::EarnNitro(Player& player, int frameMs)
{
    const NitroSettings& nitro = GetPlayerSettings().nitro;
    const float seconds = static_cast<float>(frameMs) * 0.001f;
    Car& car = *player.car;

    float gain = NitroFromHits();
    if (const int inAir = airMs - nitro.airtimeTolerance; inAir > 0)
    {
        if (inAir <= frameMs)
            player.Tell(EVENT_PLAYER_BIG_AIR, 0);
        gain += static_cast<float>(std::min(inAir, frameMs)) * 0.001f * nitro.airtimeRate;
    }
    for (size_t type = 0; type < car.touchCounts.size(); ++type)
    {
        const int count = std::exchange(car.touchCounts[type], 0);
        objectsHit += count;
        gain += static_cast<float>(count) * GetBonusTypes().mayhem[type] * nitro.objectBonusFactor;
    }
    if (player.regenerationAllowed && car.nitro <= 0.0f && player.raceClock > kRegenerationFrom)
        gain += seconds * (GetRaceStatus().rules == GR_TEST
                               ? nitro.regenerationRateTest
                               : nitro.regenerationRate * static_cast<float>(player.place));

    gain *= player.nitroMultiplier;
    player.AddNitro(gain);
    constexpr float kHeardGain = 0.05f; // s, within a frame
    constexpr int kHeardMs = 500;
    const CarEngine& engine = car.drivetrain.engine;
    if (player.GetType() == PLAYERTYPE_LOCAL && gain > kHeardGain &&
        engine.nitroReserve < engine.Params().nitroStorage)
        CollisionSounds::Scrape(player.index, kHeardMs);
}
