#pragma once

#include "app/race_records.h"
#include "replay/event_recorder.h"
#include "replay/key_framer.h"
#include "replay/object_key_framer.h"
#include "replay/ragdoll_key_framer.h"

#include <array>
#include <cstdint>
#include <memory>
#include <span>

class PhysicsWorld;
class Player;

// Records every run of an event, and can replay all participants.
class RaceRecorder
{
public:
    enum Mode
    {
        OFF,
        RECORDING,
        PLAYING,
    };

    struct Participant
    {
        KeyFramer car;
        RagdollKeyFramer driver;
    };

    RaceRecorder() = default;
    ~RaceRecorder();
    RaceRecorder(const RaceRecorder&) = delete;
    RaceRecorder& operator=(const RaceRecorder&) = delete;

    // Allocates for all of them, before the event starts.
    void Reserve(std::span<const std::unique_ptr<Player>> players);

    // When the clock is about to start, with the cars on the grid.
    void BeginRecording(std::span<Player* const> players);
    void BeginPlaying(std::span<Player* const> players);
    // The event is over; records a moment longer.
    void EndSoon(int32_t time);
    void Stop();

    // Every step, just before the cars', by their clock.
    void Step(std::span<Player* const> players, PhysicsWorld& world);

    bool IsPlaying() const { return mode_ == PLAYING; }
    int32_t EndTime() const; // ms, of the longest recording; 0 if there is none

    std::array<std::unique_ptr<Participant>, kMaxPlayers> participants; // by Player::Record; may be null
    ObjectKeyFramer objects;
    EventRecorder events;

private:
    void Record(Player& player);
    void Play(Player& player);

    Mode mode_ = OFF;
    int32_t stopsAt_ = 0;
};
