#include "race/game_mode.h"

#include "app/event_ids.h"
#include "app/event_manager.h"
#include "app/race_records.h"

#include <algorithm>

int PlayerScore::GetPositionPoints() const
{
    static constexpr int kPoints[] = {10, 8, 6, 5, 4, 3, 2, 1};
    return position >= 1 && position <= 8 ? kPoints[position - 1] : 0;
}

void GameMode::CreateScores(int numPlayers, int newLaps)
{
    laps = newLaps;
    scores_.assign(numPlayers, {});
    for (int i = 0; i < numPlayers; ++i)
        scores_[i].index = i;
}

PlayerScore* GameMode::FindScore(int player)
{
    return player >= 1 && player <= static_cast<int>(scores_.size()) ? &scores_[player - 1] : nullptr;
}

bool GameMode::AreAllPlayersDone() const
{
    return std::ranges::all_of(scores_, &PlayerScore::IsDone);
}

void GameMode::Finish(RaceRecords& records, bool forced)
{
    const bool localPlayersDone = std::ranges::all_of(
        scores_, [&](const PlayerScore& score)
        { return records.playerInfo[score.index].type != PLAYERTYPE_LOCAL || score.IsDone(); });

    PostRace& results = records.postRace;
    results = {};
    results.result = forced || localPlayersDone ? RESULT_FINISHED : RESULT_ABORTED;
    for (const PlayerScore& score : scores_)
    {
        results.playerPosition[score.index] = score.position;
        results.playerVisualPosition[score.index] = score.visualPosition;
        results.finishTime[score.index] = score.finishTime == PlayerScore::kNoTime ? 0 : score.finishTime;
        results.racePoints[score.index] = score.GetPositionPoints();
    }
    GetEventManager()->PostEvent({.id = EVENT_RACE_OVER});
}
