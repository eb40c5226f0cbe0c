#include "game/race_state.h"

#include "app/event_ids.h"
#include "app/event_manager.h"
#include "core/mersenne_twister.h"
#include "frontend/loading_screen.h"
#include "race/race_session.h"
#include "script/script_host.h"

RaceState::RaceState(RaceSession& session) : session_(session)
{
    // Every race, and every replay of it, draws the same numbers.
    SharedRandom().Seed(0);
    GetEventManager()->AddListener(OnEvent, EVENTTYPE_RACE, this);

    GetScriptHost()->Close();
    ReleaseLoadingScreen();
}

RaceState::~RaceState()
{
    GetEventManager()->RemoveListener(OnEvent);
}

int RaceState::OnEvent(const GameEvent* event, void*)
{
    if (event->id == EVENT_RACE_CLOSE)
        GetEventManager()->PostEvent({.id = EVENT_RACE_CLOSED});
    return 0;
}

void RaceState::Update(uint32_t gameStepMs)
{
    session_.raceClock += static_cast<int32_t>(gameStepMs);
    GetEventManager()->currentRaceTime = session_.raceClock;
    if (!leaving_)
        GetEventManager()->PostEvent({.id = EVENT_RACE_LEAVE});
    leaving_ = true;
}

void RaceState::Render(uint32_t) {}
