#pragma once

#include "app/race_records.h"

#include <array>
#include <cstdint>

class Car;
class Player;
struct CollisionContact;
enum EventId : int32_t;

// A player's hits with other cars: who gets credit for what happens to the player, and the nitro earned.
class ContactHistory
{
public:
    void Clear(); // after a reset; keeps objectsHit

    // Once a frame, from the car's contacts: EVENT_PLAYER_CONTACT, EVENT_PLAYER_IMPACT, crash bonuses, nitro.
    void Update(Player& player, int frameMs);
    static bool TouchesGround(const Car& car);

    // Sends EVENT_PLAYER_RAGDOLLED or EVENT_PLAYER_WRECKED_OTHER to the players who hit this one shortly
    // before.
    void CreditThrow(const Player& player);
    void CreditWreck(const Player& player);

    // m/s this frame, by the other player's Record()
    std::array<float, kMaxPlayers> given{}, taken{};
    int airMs = 0;      // since the car last touched anything
    int objectsHit = 0; // in this race

private:
    enum Merit
    {
        FLIP,
        THROW,
        WRECK,
        MERITS,
    };

    // Race clock, ms.
    static constexpr int32_t kNever = -999'999;
    struct Record
    {
        const Player* other = nullptr;
        int32_t first = kNever; // of a series of hits
        int32_t last = kNever;
        std::array<int32_t, MERITS> strong{kNever, kNever, kNever}; // strong enough for credit
    };

    void ReadContacts(const Player& player, int frameMs);
    void CountHit(const Player& player, const Player& other, const CollisionContact& contact);
    void Credit(const Player& player, Merit merit, EventId event);
    void CheckFlip(const Player& player);
    void NameHits(const Player& player) const;
    void EarnNitro(Player& player, int frameMs);
    float NitroFromHits() const;

    std::array<Record, kMaxPlayers> records_;
    std::array<int, MERITS> culprits_{-1, -1, -1}; // the last player to hit hard enough
    bool isUpsideDown_ = false;
};
