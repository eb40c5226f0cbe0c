#include "replay/event_recorder.h"

#include "app/race_status.h"

#include <algorithm>

namespace
{
// Online, aims and launches reach the others late. Earlier times in the recording make up for it.
constexpr int32_t kOnlineLead = 600;
constexpr EventId kOnlineEvents[] = {EVENT_PLAYER_AIM,        EVENT_PLAYER_LAUNCH, EVENT_PLAYER_WATER_BOUNCE,
                                     EVENT_PLAYER_WATER_SKIP, EVENT_PLAYER_SUNK,   EVENT_PLAYER_TIME_OUT};

bool IsPlayers(int id)
{
    return id >= EVENT_PLAYER_AIM && id <= EVENT_PLAYER_REPAIR;
}
} // namespace

// The rules do not run in a replay, so their sounds are recorded, too: targets that are hit, and what the
// crowd thinks of the throw. Its other moods follow from the player's events.
bool EventRecorder::Records(int id)
{
    const bool isCrowds = id >= EVENT_CROWD_GREAT && id <= EVENT_CROWD_POOR && id != EVENT_CROWD_IDLE;
    return IsPlayers(id) || isCrowds || (id >= EVENT_SOUND_HOOP && id <= EVENT_SOUND_RAGDOLL_HIT);
}

void EventRecorder::BeginRecording()
{
    Stop();
    mode_ = RECORDING;
    count_ = 0;
    time_ = 0;
    listener_.Listen(Capture, EVENTTYPE_PLAYER | EVENTTYPE_SOUND, this);
}

void EventRecorder::BeginPlaying()
{
    Stop();
    mode_ = PLAYING;
    next_ = 0;
}

void EventRecorder::Stop()
{
    listener_.Stop();
    mode_ = OFF;
}

void EventRecorder::SetEvents(std::span<const GameEvent> events)
{
    Stop();
    count_ = std::min(events.size(), kMostEvents);
    std::copy_n(events.begin(), count_, events_.begin());
}

void EventRecorder::Capture(const GameEvent* event, void* self)
{
    EventRecorder& recorder = *static_cast<EventRecorder*>(self);
    const bool isOnline = GetRaceMode().isOnline;
    if (recorder.count_ == kMostEvents || !Records(event->id) ||
        (isOnline && std::ranges::find(kOnlineEvents, event->id) == std::end(kOnlineEvents)))
        return;
    const bool isEarly = isOnline && (event->id == EVENT_PLAYER_AIM || event->id == EVENT_PLAYER_LAUNCH);
    GameEvent& kept = recorder.events_[recorder.count_++];
    kept = *event;
    kept.time = recorder.time_ - (isEarly ? kOnlineLead : 0);
    // These pointers will be dangling on replay.
    kept.text = nullptr;
    kept.wideText = nullptr;
    kept.object = nullptr;
}

void EventRecorder::Update(int32_t time, int stepMs)
{
    time_ = time;
    if (mode_ != PLAYING)
        return;
    for (; next_ < count_ && events_[next_].time <= time + stepMs; ++next_)
    {
        const GameEvent& event = events_[next_];
        // The launch is replayed by the car's keys, which know the driver's exact position and velocity.
        const bool isLaunch = event.id == EVENT_PLAYER_LAUNCH;
        // In a lesson the rules run, with their own sounds.
        const bool isHeardAnyway = !IsPlayers(event.id) && GetRaceStatus().KeepsScore();
        if (!isLaunch && !isHeardAnyway)
            GetEventManager()->SendEvent(event);
    }
}
