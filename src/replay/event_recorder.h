#pragma once

#include "app/event_manager.h"

#include <array>
#include <cstdint>
#include <span>

// Records what happens in a stunt and repeats it at the same times. A lesson's pages, the sounds and the HUD
// follow these events.
class EventRecorder
{
public:
    static constexpr size_t kMostEvents = 1000; // a driver who slides down a slope hits it hundreds of times

    // Others could do more than repeat what happened.
    static bool Records(int id);

    void BeginRecording();
    void BeginPlaying();
    void Stop();

    // Once a frame, with the race clock before it and its length.
    void Update(int32_t time, int stepMs);

    std::span<const GameEvent> Events() const { return {events_.data(), count_}; }
    void SetEvents(std::span<const GameEvent> events); // loaded from a file

private:
    enum Mode
    {
        OFF,
        RECORDING,
        PLAYING,
    };

    static void Capture(const GameEvent* event, void* recorder);

    Mode mode_ = OFF;
    EventListener listener_; // while it records
    int32_t time_ = 0;
    std::array<GameEvent, kMostEvents> events_;
    size_t count_ = 0, next_ = 0;
};
