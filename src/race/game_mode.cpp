#include "race/game_mode.h"

#include "app/event_ids.h"
#include "app/event_manager.h"
#include "app/race_records.h"
#include "app/race_status.h"
#include "race/derby_mode.h"
#include "race/hunter_prey_mode.h"
#include "race/race_event.h"
#include "race/race_mode.h"
#include "race/speed_test_mode.h"
#include "race/stunt_mode.h"
#include "vehicle/player.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace
{
constexpr uint32_t kEvents =
    EVENTTYPE_GAMEFLOW | EVENTTYPE_RACE | EVENTTYPE_MISC | EVENTTYPE_PLAYER | EVENTTYPE_NETWORK;
}

std::unique_ptr<GameMode> GameMode::Create(const RaceEvent& event, PostRace& results)
{
    switch (event.level.rules)
    {
    case GR_DERBY:
        return std::make_unique<DerbyMode>(event, results);
    case GR_HUNTER_PREY:
        return std::make_unique<HunterPreyMode>(event, results);
    case GR_STUNT:
        return std::make_unique<StuntMode>(event, results);
    case GR_TEST:
        return std::make_unique<SpeedTestMode>(event, results);
    default:
        return std::make_unique<RaceMode>(event, results);
    }
}

GameMode::GameMode(const RaceEvent& event, PostRace& results)
    : event_(event), results_(results), listener_(OnGameEvent, kEvents, this)
{
}

GameMode::~GameMode() = default;

void GameMode::CreateScores(int count, int newLaps, std::span<const std::unique_ptr<Player>> players)
{
    laps = newLaps;
    scores_.clear();
    for (int i = 0; i < count; ++i)
    {
        const auto player = std::ranges::find(players, i, [](const auto& p) { return p->Record(); });
        scores_.push_back(CreateScore(i, player == players.end() ? nullptr : player->get()));
    }
    Reset();
}

PlayerScore* GameMode::FindScore(int player) const
{
    const auto score = std::ranges::find(scores_, player - 1, [](const auto& s) { return s->index; });
    return score == scores_.end() ? nullptr : score->get();
}

bool GameMode::IsPlayerFinished(int player) const
{
    const PlayerScore* score = FindScore(player);
    return score && score->IsFinished();
}

bool GameMode::AreAllPlayersDone() const
{
    return std::ranges::all_of(scores_, [](const auto& score) { return score->IsDone(); });
}

bool GameMode::AreAllLocalPlayersDone() const
{
    return std::ranges::all_of(scores_, [](const auto& score)
                               { return !score->IsLocal() || score->IsFinished() || score->IsOut(); });
}

bool GameMode::AreAllRemotePlayersDone() const
{
    const auto isRemote = [](const auto& score) { return !score->IsLocal(); };
    return GetRaceMode().isOnline && std::ranges::any_of(scores_, isRemote) &&
           std::ranges::all_of(scores_,
                               [](const auto& score) { return score->IsLocal() || score->HasLeft(); });
}

bool GameMode::WaitsForTheAbsent() const
{
    const auto isHere = [](const auto& score) { return score->IsLocal() && !score->IsAbsent(); };
    return GetRaceMode().splitsScreen && std::ranges::any_of(scores_, isHere) &&
           std::ranges::all_of(scores_, [&](const auto& score) { return !isHere(score) || score->IsDone(); });
}

uint32_t GameMode::GetSeed() const
{
    return event_.seed;
}

// Friends who have gone home are out, so that nobody waits for them.
void GameMode::OnStart()
{
    run_ = RUNNING;
    for (const auto& score : scores_)
        if (score->IsAbsent())
            score->SendOut(0);
}

void GameMode::Reset()
{
    for (const auto& score : scores_)
        score->Reset();
    results_ = {};
    clock_ = 0;
    run_ = NOT_STARTED;
}

// In a tie, all share the best place and are listed by number.
void GameMode::Rank()
{
    std::ranges::sort(scores_,
                      [](const auto& a, const auto& b)
                      {
                          if (a->IsBetterThan(*b))
                              return true;
                          return !b->IsBetterThan(*a) && a->index < b->index;
                      });
    const PlayerScore* previous = nullptr;
    int place = 1, sharedPlace = 1;
    for (const auto& score : scores_)
    {
        if (previous && previous->IsBetterThan(*score))
            sharedPlace = place;
        score->position = sharedPlace;
        score->visualPosition = place++;
        if (score->player)
            score->player->place = score->position;
        previous = score.get();
    }
}

void GameMode::HonourPodium(bool isOver)
{
    constexpr int kPodium = 3;
    if (GetStunt()) // there, the crowd cheers each throw
        return;
    for (const auto& score : scores_)
    {
        const bool isSure = score->IsFinished() || isOver;
        const bool isOnPodium =
            score->position <= kPodium && score->position < static_cast<int>(scores_.size());
        if (score->IsLocal() && isSure && isOnPodium && !std::exchange(score->isHonoured, true))
            Post(EVENT_PLAYER_ON_PODIUM, score->index + 1, score->position);
    }
}

void GameMode::OnGameEvent(const GameEvent* event, void* mode)
{
    static_cast<GameMode*>(mode)->OnEvent(*event);
}

void GameMode::OnEvent(const GameEvent& event)
{
    if (event.category == EVENTTYPE_PLAYER)
        if (PlayerScore* score = FindScore(event.arg))
            score->OnEvent(event);
    switch (event.id)
    {
    case EVENT_RACE_RESTART:
        if (event.arg == 0)
            Reset();
        break;
    case EVENT_COUNTDOWN_SET:
        OnStart();
        break;
    case EVENT_STUNT_NEXT_ROUND:
        OnNextRound();
        break;
    case EVENT_SCREENSHOT:
        wasFrozen_ = frozen_;
        frozen_ = true;
        break;
    case EVENT_SCREENSHOT_DONE:
        frozen_ = wasFrozen_;
        break;
    case EVENT_NETWORK_PEER_LEFT:
        for (const auto& score : scores_)
            if (score->index < kMaxPlayers && event_.players[score->index].peerId == event.arg)
                Post(EVENT_PLAYER_LEFT, score->index + 1);
        break;
    default:
        break;
    }
}

// The first player with the highest value above 0.
template <typename Value> int GameMode::FindFirstBest(Value value) const
{
    int best = 0;
    uint32_t bestValue = 0;
    for (int player = 1; const PlayerScore* score = FindScore(player); ++player)
        if (const uint32_t its = value(*score); its > bestValue)
        {
            bestValue = its;
            best = player;
        }
    return best;
}

int GameMode::FindBestWrecker() const
{
    return FindFirstBest(
        [](const PlayerScore& score)
        {
            return 25u * static_cast<uint32_t>(score.wrecks) +
                   static_cast<uint32_t>(std::lround(100.0f * score.damageCaused));
        });
}

// One harder hit outweighs any number of softer ones.
int GameMode::FindBlastMaster() const
{
    return FindFirstBest(
        [](const PlayerScore& score)
        {
            return (static_cast<uint32_t>(score.blastOuts) << 20) +
                   (static_cast<uint32_t>(score.powerHits) << 10) + static_cast<uint32_t>(score.whammos);
        });
}

int GameMode::FindDareDevil() const
{
    return FindFirstBest(
        [](const PlayerScore& score)
        { return score.player ? static_cast<uint32_t>(score.player->contacts.objectsHit) : 0u; });
}

void GameMode::Finish(bool forced)
{
    const bool hasStarted = run_ != NOT_STARTED;
    const bool isDecided = GetRaceMode().isOnline ? AreAllPlayersDone() || AreAllRemotePlayersDone()
                                                  : forced || AreAllLocalPlayersDone();
    const bool done = hasStarted && isDecided;
    if (hasStarted)
        run_ = STOPPED;

    results_ = {};
    results_.result = done ? RESULT_FINISHED : RESULT_ABORTED;
    for (const auto& score : scores_)
    {
        const int i = score->index, time = score->GetFinishValue();
        if (!hasStarted) // no places if the player left before the start
            continue;
        results_.playerPosition[i] = score->position;
        results_.playerVisualPosition[i] = score->visualPosition;
        results_.finishTime[i] = time == PlayerScore::kNoTime ? 0 : time;
        results_.racePoints[i] = score->GetPositionPoints();
    }
    results_.bestWreckerId = FindBestWrecker();
    results_.blastMasterId = FindBlastMaster();
    results_.dareDevilId = FindDareDevil();
    Post(EVENT_RACE_OVER);
    if (done)
        HonourPodium(true);
}

Hundredths SplitHundredths(float value)
{
    const int hundredths = static_cast<int>(std::lround(value * 100.0f));
    return {hundredths / 100, std::abs(hundredths % 100)};
}
