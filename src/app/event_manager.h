#pragma once

#include "app/event_ids.h"

#include <bit>
#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

enum EventType : uint32_t
{
    EVENTTYPE_GAMEFLOW = 1,
    EVENTTYPE_RACE = 2,
    EVENTTYPE_MENU = 4,
    EVENTTYPE_MISC = 8,
    EVENTTYPE_SOUND = 16,
    EVENTTYPE_PLAYER = 32,
    EVENTTYPE_NETWORK = 64,
    EVENTTYPE_EDITOR = 128,
    EVENTTYPE_SAVEFLOW = 256,
    EVENTTYPE_EXTRA = 512,
};

// A message between parts of the game:
// `events->PostEvent({.id = EVENT_PLAYER_OUT, .arg = 1, .time = 61'000})`.
struct GameEvent
{
    static constexpr int32_t kNow = 0xffff;   // as `time`: stamp it with the current race time
    static constexpr size_t kStoredSize = 36; // replays store the nine words before the pointers

    int32_t id = 0;
    uint32_t category = 0; // derived from the id when the event is sent or delivered
    int32_t arg = 0;
    int32_t time = kNow;
    int32_t data = 0;
    int32_t extra[4] = {};

    // Carried by some events. The queue copies the texts of a posted event; the object must live until the
    // event is delivered.
    const char* text = nullptr;
    const char16_t* wideText = nullptr;
    const void* object = nullptr;

    float FloatData() const { return std::bit_cast<float>(data); }
    void SetTypeFromId();
};

// A float as an event's `data` word.
inline int32_t EventFloat(float value)
{
    return std::bit_cast<int32_t>(value);
}

using EventCallback = void (*)(const GameEvent* event, void* userData);

// The queue that connects the parts of the game. Events are sent at once or posted for the next dispatch, and
// timers arrive as events. Callbacks may post, send, add and remove as they like.
class EventManager
{
public:
    EventManager();
    EventManager(const EventManager&) = delete;
    EventManager& operator=(const EventManager&) = delete;

    // With `replace`, a queued event with the same id is overwritten in place.
    void PostEvent(const GameEvent& event, bool replace = false);
    void SendEvent(const GameEvent& event);

    // Runs the timers, then delivers all posted events, including those posted meanwhile. `raceClock` is in
    // ms; leave it out when no race is running.
    void Dispatch(int elapsedMs, std::optional<int32_t> raceClock = std::nullopt);

    // Each callback is listed once, whatever its mask and user data.
    void AddListener(EventCallback callback, uint32_t categoryMask, void* userData);
    void RemoveListener(EventCallback callback);

    // Returns the timer's id. Only the callback gets EVENT_TIMER, no listener does.
    int AddTimer(EventCallback callback, int periodMs, void* userData, bool oneShot, bool onRaceClock);
    void ResetTimer(int id);
    void RemoveTimer(int id);

    // The race session updates it in every simulation step.
    int32_t currentRaceTime = 0;

private:
    struct Listener
    {
        uint32_t mask;
        EventCallback callback;
        void* userData;
        bool removed;
    };

    struct Timer
    {
        int id;
        int elapsed;
        int period;
        EventCallback callback;
        void* userData;
        bool oneShot;
        bool onRaceClock;
        bool removed;
    };

    struct QueuedEvent
    {
        GameEvent event;
        std::unique_ptr<char[]> text;
        std::unique_ptr<char16_t[]> wideText;
    };

    // While callbacks run, entries are only marked as removed, so that indices stay valid.
    class Pass;

    GameEvent Stamped(const GameEvent& event) const;
    void Deliver(const GameEvent& event);
    void UpdateTimers(int elapsedMs, std::optional<int32_t> raceClock);
    void DropRemoved();
    static void OnRaceStart(const GameEvent* event, void* userData);

    std::vector<Listener> listeners_;
    std::vector<Timer> timers_;
    std::vector<QueuedEvent> queue_;
    size_t next_ = 0; // the first event in the queue that is not delivered yet
    int32_t lastRaceClock_ = 0;
    int passes_ = 0;
};

void AcquireEventManager();
void ReleaseEventManager();
// Null until the game flow has acquired it.
EventManager* GetEventManager();

// Listens for as long as it lives, which must not be longer than the event manager.
class EventListener
{
public:
    EventListener() = default; // hears nothing until Listen
    EventListener(EventCallback callback, uint32_t categoryMask, void* userData)
    {
        Listen(callback, categoryMask, userData);
    }
    ~EventListener() { Stop(); }
    EventListener(const EventListener&) = delete;
    EventListener& operator=(const EventListener&) = delete;

    void Listen(EventCallback callback, uint32_t categoryMask, void* userData);
    void Stop();

private:
    EventCallback callback_ = nullptr;
};

// `Post(EVENT_FADE_OUT, 0, EventFloat(0.3f))`, for events that carry nothing else.
inline void Post(EventId id, int32_t arg = 0, int32_t data = 0)
{
    GetEventManager()->PostEvent({.id = id, .arg = arg, .data = data});
}
inline void Send(EventId id, int32_t arg = 0, int32_t data = 0)
{
    GetEventManager()->SendEvent({.id = id, .arg = arg, .data = data});
}
