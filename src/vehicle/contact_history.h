#pragma once

#include "app/race_records.h"

#include <array>
#include <cstdint>

class Car;
class Player;
struct CollisionContact;
enum EventId : int32_t;

// A racer's hits with the others: who is to be credited for what happens to him, and the nitro
// that he earns.
class ContactHistory
{
public:
    void Clear(); // when he is put somewhere; what he has hit so far still counts

    // Once a frame, from the car's contacts: EVENT_PLAYER_CONTACT, EVENT_PLAYER_IMPACT, crash
    // bonuses, nitro.
    void Update(Player& player, int frameMs);
    static bool TouchesGround(const Car& car);

    // Whoever hit him shortly before gets EVENT_PLAYER_RAGDOLLED or EVENT_PLAYER_WRECKED_OTHER.
    void CreditThrow(const Player& player);
    void CreditWreck(const Player& player);

    // m/s in this frame, by the other player's Record()
    std::array<float, kMaxPlayers> given{}, taken{};
    int airMs = 0;      // since anything touched the car
    int objectsHit = 0; // in this race

private:
    enum Merit
    {
        FLIP,
        THROW,
        WRECK,
        MERITS,
    };

    // Race clock, in ms
    static constexpr int32_t kNever = -999'999;
    struct Record
    {
        const Player* other = nullptr;
        int32_t first = kNever; // of hits that belong together
        int32_t last = kNever;
        std::array<int32_t, MERITS> strong{kNever, kNever, kNever}; // enough for the merit
    };

    void ReadContacts(const Player& player, int frameMs);
    void CountHit(const Player& player, const Player& other, const CollisionContact& contact);
    void Credit(const Player& player, Merit merit, EventId event);
    void CheckFlip(const Player& player);
    void NameHits(const Player& player) const;
    void EarnNitro(Player& player, int frameMs);
    float NitroFromHits() const;

    std::array<Record, kMaxPlayers> records_;
    std::array<int, MERITS> culprits_{-1, -1, -1}; // the last one whose hit was strong enough
    bool isUpsideDown_ = false;
};
