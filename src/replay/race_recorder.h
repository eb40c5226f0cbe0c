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

// Records every run of an event, and can then drive all that took part in it once more.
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

    // Memory for all of them, before the event starts.
    void Reserve(std::span<const std::unique_ptr<Player>> players);

    // When the clock is about to run. The cars stand on the grid.
    void BeginRecording(std::span<Player* const> players);
    void BeginPlaying(std::span<Player* const> players);
    // The event is over: a moment more belongs to it.
    void EndSoon(int32_t time);
    void Stop();

    // In each step right before the cars': by their clock.
    void Step(std::span<Player* const> players, PhysicsWorld& world);

    bool IsPlaying() const { return mode_ == PLAYING; }
    int32_t EndTime() const; // of the longest recording, in ms; 0 when there is none

    std::array<std::unique_ptr<Participant>, kMaxPlayers> participants; // by Player::Record, or null
    ObjectKeyFramer objects;
    EventRecorder events;

private:
    void Record(Player& player);
    void Play(Player& player);

    Mode mode_ = OFF;
    int32_t stopsAt_ = 0;
};
