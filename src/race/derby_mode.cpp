#include "race/derby_mode.h"

#include "app/event_ids.h"
#include "app/event_manager.h"
#include "app/race_status.h"
#include "career/high_scores.h"
#include "core/mersenne_twister.h"
#include "race/race_event.h"
#include "vehicle/player.h"

#include <algorithm>
#include <cmath>
#include <tuple>
#include <utility>

namespace
{
const MappedProperty kSettings[] = {
    Mapped("CausedDamagePercentPerPoint", &DerbySettings::causedDamagePercentPerPoint),
    Mapped("WreckPoints", &DerbySettings::wreckPoints),
    Mapped("BonusFirst", &DerbySettings::bonusFirst),
    Mapped("BonusSecond", &DerbySettings::bonusSecond),
    Mapped("BonusThird", &DerbySettings::bonusThird),
    Mapped("InactivityTimer", &DerbySettings::inactivityTimer),
    Mapped("FastSolveC", &DerbySettings::fastSolveC),
    Mapped("FastSolveMinDamage", &DerbySettings::fastSolveMinDamage),
    Mapped("FastSolveMaxDamage", &DerbySettings::fastSolveMaxDamage),
    kMappedEnd,
};
} // namespace

DerbyPlayerScore::DerbyPlayerScore(DerbyMode& mode, int index, Player* player)
    : PlayerScore(mode, index, player), derby_(mode)
{
}

void DerbyPlayerScore::Reset()
{
    PlayerScore::Reset();
    run_ = {};
    rankPoints = 0;
}

void DerbyPlayerScore::OnEvent(const GameEvent& event)
{
    PlayerScore::OnEvent(event);
    if (!IsIn())
        return;
    switch (event.id)
    {
    case EVENT_PLAYER_FINISHED:
        run_.finished = true;
        run_.time = event.time;
        break;
    case EVENT_PLAYER_WRECKED:
        if (!GetRaceStatus().WrecksComeBack())
            SendOut(event.time);
        break;
    case EVENT_PLAYER_OUT:
        run_.out = true;
        run_.time = event.time;
        break;
    case EVENT_PLAYER_CONTACT:
        if (event.time <= run_.lastContact)
            break;
        run_.lastContact = event.time;
        if (auto* other = static_cast<DerbyPlayerScore*>(derby_.FindScore(event.data)))
            other->run_.lastContact = event.time;
        break;
    default:
        break;
    }
}

void DerbyPlayerScore::CheckFrame(int32_t clock)
{
    if (!derby_.IsRunning() || !IsIn() || !player)
        return;
    run_.time = clock;
    if (player->GetType() == PLAYERTYPE_REMOTE) // their own computer decides
        return;
    const int idleUntil = run_.lastContact + derby_.settings.inactivityTimer * 1000;
    const int limit = derby_.GetTimeLimit();
    if (IsAbsent() && derby_.WaitsForTheAbsent())
        Leave(clock);
    else if (!GetRaceStatus().WrecksComeBack() && clock > idleUntil)
        Leave(idleUntil);
    else if (GetRaceStatus().WrecksComeBack() && limit >= 0 && clock >= limit)
        Win(limit);
    else if (derby_.IsLastOneIn(*this))
        Win(clock);
}

void DerbyPlayerScore::Leave(int32_t time)
{
    run_.out = true;
    run_.time = time;
    EventManager& events = *GetEventManager();
    events.PostEvent({.id = EVENT_PLAYER_RACE_OVER, .arg = index + 1, .time = time});
    events.PostEvent({.id = EVENT_PLAYER_OUT, .arg = index + 1, .time = time});
}

void DerbyPlayerScore::Win(int32_t time)
{
    run_.finished = true;
    run_.time = time;
    GetEventManager()->PostEvent({.id = EVENT_PLAYER_FINISHED, .arg = index + 1, .time = time});
}

int DerbyPlayerScore::GetDamagePoints() const
{
    const auto percentPerPoint = static_cast<float>(std::max(derby_.settings.causedDamagePercentPerPoint, 1));
    return std::max(0, static_cast<int>(std::floor((damageCaused - 0.01f) * 100.0f / percentPerPoint)));
}

int DerbyPlayerScore::GetWreckPoints() const
{
    return wrecks * derby_.settings.wreckPoints;
}

bool DerbyPlayerScore::IsBetterThan(const PlayerScore& score) const
{
    const auto& other = static_cast<const DerbyPlayerScore&>(score);
    // In a tie, whoever is still in wins, and the more damaged car loses.
    const auto key = [](const DerbyPlayerScore& s)
    { return std::tuple(!s.run_.out, s.run_.time, -s.damageLevel); };
    switch (GetRaceStatus().derbyType)
    {
    case DERBY_LMS:
        return key(*this) > key(other);
    case DERBY_WRECKING:
        return std::tuple(GetTotal(), key(*this)) > std::tuple(other.GetTotal(), key(other));
    case DERBY_FRAG:
        return std::tuple(wrecks, key(*this)) > std::tuple(other.wrecks, key(other));
    default:
        return false;
    }
}

DerbyMode::DerbyMode(const RaceEvent& event, PostRace& results)
    : GameMode(event, results), table_("Settings.Derbies", kSettings, &settings)
{
}

std::unique_ptr<PlayerScore> DerbyMode::CreateScore(int index, Player* player)
{
    return std::make_unique<DerbyPlayerScore>(*this, index, player);
}

void DerbyMode::Reset()
{
    GameMode::Reset();
    rankingDirty_ = true;
    // `laps` holds minutes here.
    timeLimit_ = GetRaceStatus().WrecksComeBack() ? laps * 60'000 : -1;
}

int DerbyMode::GetRemainingTime() const
{
    return timeLimit_ < 0 ? -1 : timeLimit_ - clock_;
}

bool DerbyMode::IsLastOneIn(const DerbyPlayerScore& score) const
{
    return scores_.size() > 1 &&
           std::ranges::all_of(scores_, [&score](const auto& other)
                               { return other.get() == &score || (other->IsOut() && !other->IsFinished()); });
}

void DerbyMode::OnEvent(const GameEvent& event)
{
    GameMode::OnEvent(event);
    switch (event.id)
    {
    case EVENT_PLAYER_DEALT_DAMAGE:
    case EVENT_PLAYER_FINISHED:
    case EVENT_PLAYER_WRECKED:
    case EVENT_PLAYER_RACE_OVER:
    case EVENT_PLAYER_OUT:
    case EVENT_PLAYER_RESPAWN:
    case EVENT_PLAYER_DAMAGE_LEVEL:
        rankingDirty_ = true;
        break;
    default:
        break;
    }
}

void DerbyMode::Update(int32_t raceClock)
{
    GameMode::Update(raceClock);
    if (!IsRunning() || !std::exchange(rankingDirty_, false))
        return;
    if (!GetRaceMode().isOnline && AreAllLocalPlayersDone() && !AreAllPlayersDone())
        FastSolve();
    AssignRankPoints();
    Rank();
    if (!AreAllPlayersDone())
        return;
    EnterHighScores();
    Finish(false);
}

// Cars still in share the bonus for the last place they cover.
void DerbyMode::AssignRankPoints()
{
    std::vector<DerbyPlayerScore*>& order = rankOrder_;
    order.clear();
    for (const auto& score : scores_)
    {
        order.push_back(static_cast<DerbyPlayerScore*>(score.get()));
        order.back()->rankPoints = 0;
    }
    const auto key = [](const DerbyPlayerScore* score)
    { return std::tuple(score->IsIn(), score->run_.time, score->run_.finished, score->index); };
    std::ranges::sort(order, std::ranges::greater(), key);

    const auto isAlike = [](const DerbyPlayerScore* a, const DerbyPlayerScore* b)
    {
        return a->run_.time == b->run_.time && a->run_.finished == b->run_.finished &&
               a->run_.out == b->run_.out;
    };
    const int bonuses[] = {settings.bonusFirst, settings.bonusSecond, settings.bonusThird};
    size_t next = 0;
    int covered = static_cast<int>(std::ranges::count_if(order, &DerbyPlayerScore::IsIn));
    for (int place = 1; place <= 3; ++place)
    {
        if (covered > place || next == order.size())
            continue;
        const size_t first = next;
        while (next < order.size() && isAlike(order[first], order[next]))
            order[next++]->rankPoints = bonuses[place - 1];
        const int count = static_cast<int>(next - first);
        covered = place == 1 ? count + 1 : covered + count;
    }
}

// Once no human is left in, random hits decide the rest at once.
void DerbyMode::FastSolve()
{
    // Without chance, or with hits that do no damage, this would never end.
    const float chance = std::clamp(settings.fastSolveC, 0.05f, 1.0f);
    const float minDamage = std::max(settings.fastSolveMinDamage, 0.01f);
    const float maxDamage = std::max(settings.fastSolveMaxDamage, minDamage);
    const std::vector<Chances> chances = WeighChances(chance);
    int32_t time = clock_;
    for (auto in = std::ranges::count_if(scores_, [](const auto& s) { return !s->IsDone(); }); in > 1;)
    {
        DerbyPlayerScore& attacker = DrawOne(chances, &Chances::attack, nullptr);
        DerbyPlayerScore& victim = DrawOne(chances, &Chances::defence, &attacker);
        const float hit = minDamage + SharedRandom().UnitFloat() * (maxDamage - minDamage);
        attacker.damageCaused += hit;
        victim.damageLevel += hit;
        time += 10;
        if (victim.damageLevel < 1.0f)
            continue;
        victim.run_.out = true;
        victim.run_.time = time;
        ++attacker.wrecks;
        --in;
    }
    for (size_t i = 0; i < scores_.size(); ++i)
        if (Score(i).IsIn())
        {
            Score(i).run_.finished = true;
            Score(i).run_.time = time;
        }
}

// The more damage a car has dealt, the more often it hits; the more it has taken, the more often it is hit.
std::vector<DerbyMode::Chances> DerbyMode::WeighChances(float chance) const
{
    float caused = 0.0f, damage = 0.0f;
    for (const auto& score : scores_)
    {
        caused += score->damageCaused;
        damage += score->damageLevel;
    }
    const float evenly = chance / static_cast<float>(scores_.size());
    const auto weigh = [&](float own, float sum)
    {
        const float share = own < sum ? own / sum : 1.0f; // also if the damage is infinite or NaN
        return sum > 0.0f ? share * (1.0f - chance) + evenly : 0.5f;
    };
    std::vector<Chances> chances;
    for (const auto& score : scores_)
        chances.push_back({weigh(score->damageCaused, caused), weigh(score->damageLevel, damage)});
    return chances;
}

DerbyPlayerScore& DerbyMode::DrawOne(std::span<const Chances> chances, float Chances::*kind,
                                     const DerbyPlayerScore* except) const
{
    MersenneTwister& random = SharedRandom();
    for (size_t i = random.Draw() % scores_.size();; i = (i + 1) % scores_.size())
        if (DerbyPlayerScore& score = Score(i);
            &score != except && score.IsIn() && random.UnitFloat() <= chances[i].*kind)
            return score;
}

// The quickest win, or the most points. Points go into the table when the player leaves the event.
void DerbyMode::EnterHighScores()
{
    const auto found = std::ranges::find_if(scores_, [](const auto& score) { return score->IsLocal(); });
    if (found == scores_.end() || !event_.counts || !GetRaceMode().entersRecords)
        return;
    const auto& score = static_cast<const DerbyPlayerScore&>(**found);
    Player& player = *score.player;
    HighScoreManager& scores = *GetHighScoreManager();
    const int table = scores.FindDerbyTable(event_.race.level);
    int place = -1;
    if (GetRaceStatus().derbyType == DERBY_LMS && score.IsFinished())
        place = scores.AddSurvivalDerbyScore(table, score.GetFinishValue(), score.wrecks, player.carIndex,
                                             player.name);
    else if (GetRaceStatus().derbyType == DERBY_WRECKING && score.GetTotal() > player.bestDerbyTotal)
    {
        player.bestDerbyTotal = score.GetTotal();
        place = scores.AddWreckingDerbyScore(table, score.GetTotal(), player.carIndex, player.name, false);
    }
    if (place >= 0)
        Post(EVENT_PLAYER_HIGH_SCORE, player.index, place + 1);
}

void DerbyMode::Finish(bool forced)
{
    GameMode::Finish(forced);
    for (size_t i = 0; i < scores_.size(); ++i)
    {
        const DerbyPlayerScore& score = Score(i);
        results_.derbyDamagePoints[score.index] = score.GetDamagePoints();
        results_.derbyWreckPoints[score.index] = score.GetWreckPoints();
        results_.derbyRankPoints[score.index] = score.rankPoints;
    }
}
