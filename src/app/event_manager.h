#pragma once

#include <cstdint>

// A message from one part of the game to others. Replays store its first nine
// words as they are.
struct GameEvent
{
    static constexpr int32_t kNow = 0xffff; // as `time`: stamp it with the current race time

    int32_t id = 0;
    uint32_t category = 0; // follows from the id when the event is delivered
    int32_t arg = 0;
    int32_t time = kNow;
    int32_t data = 0;
    int32_t extra[4] = {};
    // The text or object that some events carry; never written to a file.
    const void* pointer = nullptr;

    void SetTypeFromId();
};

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

using EventCallback = int (*)(const GameEvent* event, void* userData);

// The queue through which the parts of the game talk: events are sent at once or
// posted for the next dispatch, and timers are delivered as events.
class EventManager
{
public:
    EventManager();
    ~EventManager();

    void PostEvent(const GameEvent& event, bool replace = false);
    void SendEvent(const GameEvent& event);
    void Dispatch(int elapsedMs);

    void AddListener(EventCallback callback, uint32_t categoryMask, void* userData);
    void RemoveListener(EventCallback callback);

    int AddTimer(EventCallback callback, int periodMs, void* userData, bool oneShot, bool raceClock);
    void ResetTimer(int id);
    void RemoveTimer(int id);

    // The race session writes the clock of each simulation step here.
    int32_t currentRaceTime = 0;

private:
    struct State;
    State* state_;
};

EventManager* AcquireEventManager();
void ReleaseEventManager();
// Null before the game flow has acquired it.
EventManager* GetEventManager();
