#pragma once

#include "app/event_manager.h"

#include <array>
#include <cstdint>
#include <span>

// Remembers what happened to the players in a stunt, and tells it again at the same moments: the
// pages of a lesson, the sounds and the displays follow these events.
class EventRecorder
{
public:
    static constexpr size_t kMostEvents = 200;

    EventRecorder() = default;
    ~EventRecorder() { Stop(); }
    EventRecorder(const EventRecorder&) = delete;
    EventRecorder& operator=(const EventRecorder&) = delete;

    void BeginRecording();
    void BeginPlaying();
    void Stop();

    // Once a picture: the race clock before it, and how long it takes.
    void Update(int32_t time, int stepMs);

    std::span<const GameEvent> Events() const { return {events_.data(), count_}; }
    void SetEvents(std::span<const GameEvent> events); // of a file

private:
    enum Mode
    {
        OFF,
        RECORDING,
        PLAYING,
    };

    static int Capture(const GameEvent* event, void* recorder);

    Mode mode_ = OFF;
    int32_t time_ = 0;
    std::array<GameEvent, kMostEvents> events_;
    size_t count_ = 0, next_ = 0;
};
