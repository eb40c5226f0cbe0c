#include "race/hunter_prey_mode.h"

#include "app/event_ids.h"
#include "app/event_manager.h"
#include "race/race_event.h"
#include "vehicle/player.h"

#include <algorithm>
#include <tuple>

namespace
{
const MappedProperty kSettings[] = {
    Mapped("HunterChangeTime", &HunterPreySettings::hunterChangeTime),
    Mapped("PreyChangeTime", &HunterPreySettings::preyChangeTime),
    kMappedEnd,
};
} // namespace

HunterPreyPlayerScore::HunterPreyPlayerScore(HunterPreyMode& mode, int index, Player* player)
    : PlayerScore(mode, index, player), game_(mode)
{
}

void HunterPreyPlayerScore::Reset()
{
    PlayerScore::Reset();
    run_ = {};
}

void HunterPreyPlayerScore::OnEvent(const GameEvent& event)
{
    PlayerScore::OnEvent(event);
    if (run_.finished || run_.out)
        return;
    if (event.id == EVENT_PLAYER_OUT)
    {
        run_.out = true;
        run_.finishTime = event.time;
    }
    auto* other = event.id == EVENT_PLAYER_CONTACT
                      ? static_cast<HunterPreyPlayerScore*>(game_.FindScore(event.data))
                      : nullptr;
    if (!other)
        return;
    if (IsActiveHunter(event.time) && other->IsActivePrey(event.time))
        Catch(*other, event.time);
    else if (other->IsActiveHunter(event.time) && IsActivePrey(event.time))
        other->Catch(*this, event.time);
}

void HunterPreyPlayerScore::Catch(HunterPreyPlayerScore& prey, int32_t time)
{
    ++prey.run_.timesCaught;
    ChangeRole(time);
    prey.ChangeRole(time);
}

void HunterPreyPlayerScore::ChangeRole(int32_t time)
{
    run_.hunterTime = GetHunterTime(time);
    run_.hunter = !run_.hunter;
    run_.roleSince = time;
}

void HunterPreyPlayerScore::CheckFrame(int32_t clock)
{
    const int limit = game_.GetTimeLimit();
    if (run_.finished || run_.out || clock < limit)
        return;
    run_.finished = true;
    run_.finishTime = limit;
    GetEventManager()->PostEvent({.id = EVENT_PLAYER_FINISHED, .arg = index + 1, .time = limit});
}

bool HunterPreyPlayerScore::IsActiveHunter(int32_t clock) const
{
    return run_.hunter && clock >= run_.roleSince + game_.settings.hunterChangeTime;
}

bool HunterPreyPlayerScore::IsActivePrey(int32_t clock) const
{
    return !run_.hunter && clock >= run_.roleSince + game_.settings.preyChangeTime;
}

int HunterPreyPlayerScore::GetHunterTime(int32_t clock) const
{
    const int now = IsActiveHunter(clock) ? clock - run_.roleSince - game_.settings.hunterChangeTime : 0;
    return run_.hunterTime + now;
}

bool HunterPreyPlayerScore::IsBetterThan(const PlayerScore& score) const
{
    const auto& other = static_cast<const HunterPreyPlayerScore&>(score);
    if (run_.out != other.run_.out)
        return other.run_.out;
    if (run_.out)
        return run_.finishTime < other.run_.finishTime;
    const int32_t clock = game_.GetClock();
    return std::tuple(run_.timesCaught, GetHunterTime(clock)) <
           std::tuple(other.run_.timesCaught, other.GetHunterTime(clock));
}

HunterPreyMode::HunterPreyMode(const RaceEvent& event, PostRace& results)
    : GameMode(event, results), table_("Settings.HunterPrey", kSettings, &settings)
{
}

std::unique_ptr<PlayerScore> HunterPreyMode::CreateScore(int index, Player* player)
{
    return std::make_unique<HunterPreyPlayerScore>(*this, index, player);
}

// `laps` holds minutes here.
void HunterPreyMode::Reset()
{
    timeLimit_ = laps * 60'000;
    rankingDirty_ = true;
    GameMode::Reset();
    ChooseHunters();
}

void HunterPreyMode::OnStart()
{
    GameMode::OnStart();
    ChooseHunters(); // one of them may have gone home
    clockRuns_ = true;
}

// The front of the grid hunts first. At least one hunter and at least one prey take part.
void HunterPreyMode::ChooseHunters()
{
    std::vector<HunterPreyPlayerScore*> grid;
    for (const auto& each : scores_)
    {
        auto& score = static_cast<HunterPreyPlayerScore&>(*each);
        score.run_.hunter = false;
        if (score.player && !score.IsOut())
            grid.push_back(&score);
    }
    std::ranges::sort(grid, {}, [](const auto* score) { return score->player->startPosition; });
    const int hunters = std::max(std::min(event_.race.numHunters, static_cast<int>(grid.size()) - 1), 1);
    for (int i = 0; i < static_cast<int>(grid.size()); ++i)
        grid[i]->run_.hunter = i < hunters;
}

void HunterPreyMode::OnNextRound()
{
    for (const auto& score : scores_)
        static_cast<HunterPreyPlayerScore&>(*score).run_.roleSince = 0;
    clockRuns_ = false;
}

void HunterPreyMode::OnEvent(const GameEvent& event)
{
    GameMode::OnEvent(event);
    rankingDirty_ |= event.id == EVENT_PLAYER_CONTACT;
    if (event.id == EVENT_PLAYER_LEFT && IsRunning())
        KeepBothRoles(event.time);
}

// The last hunter or the last prey may have left an online hunt.
void HunterPreyMode::KeepBothRoles(int32_t time)
{
    HunterPreyPlayerScore* first = nullptr;
    for (int number = 1; auto* score = static_cast<HunterPreyPlayerScore*>(FindScore(number)); ++number)
    {
        if (score->IsDone())
            continue;
        if (!first)
            first = score;
        else if (score->IsHunter() != first->IsHunter())
            return;
    }
    if (first)
        first->ChangeRole(time);
}

// A hunter's time keeps running, so after the first catch the ranking can change in any frame.
void HunterPreyMode::Update(int32_t raceClock)
{
    if (!IsRunning() || !clockRuns_)
        return;
    GameMode::Update(std::min(raceClock, timeLimit_));
    if (rankingDirty_)
        Rank();
    if (raceClock >= timeLimit_ || AreAllRemotePlayersDone())
        Finish(false);
}
