#include "career/cup_manager.h"

#include "app/race_records.h"
#include "core/property_db.h"
#include "core/use_counted.h"
#include "script/script_state.h"

#include <algorithm>
#include <utility>

namespace
{
UseCounted<CupManager> cupManager;

// The level's name from the script's level list.
std::string LevelName(lua_State* state, int level)
{
    ScriptStackGuard guard(state);
    lua_getglobal(state, "Levels");
    if (!lua_istable(state, -1))
        return "?";
    lua_rawgeti(state, -1, level);
    if (!lua_istable(state, -1))
        return "?";
    lua_getfield(state, -1, "Name");
    return lua_isstring(state, -1) ? lua_tostring(state, -1) : "?";
}

bool IsNumber(const ScriptValueRef& value)
{
    return lua_type(value.Interpreter(), value.Slot()) == LUA_TNUMBER;
}

// Finds the races after race i (from 0): the next in the list, one given by number, or a choice of two.
void ReadNextRaces(CupManager::Race& race, const ScriptValueRef& next, int i, int size)
{
    if (next.IsNil())
        race.next = i + 1 < size ? i + 2 : 0;
    else if (next.IsTable())
    {
        race.next = ScriptValueRef::FromIndex(next, 1).ToInt();
        race.alternativeNext = ScriptValueRef::FromIndex(next, 2).ToInt();
    }
    else
        race.next = next.ToInt();

    const auto known = [size](int number) { return number >= 1 && number <= size ? number : 0; };
    race.next = known(race.next);
    race.alternativeNext = known(race.alternativeNext);
}

constexpr const char* kPlaces = "Places"; // of each driver, race by race

// Null if this owner's cup ends with the session.
PropertyDb* TableOf(const std::string& owner)
{
    PropertyDb* table = owner.empty() ? nullptr : PropertyDb::GetRoot()->FindTable("Menus." + owner);
    return table && table->HasProperty(kPlaces) ? table : nullptr;
}
} // namespace

void AcquireCupManager()
{
    cupManager.Acquire();
}

void ReleaseCupManager()
{
    cupManager.Release();
}

CupManager* GetCupManager()
{
    return cupManager.Get();
}

void CupManager::Clear()
{
    static_cast<Cup&>(*this) = {};
}

void CupManager::TakeUp(const std::string& owner)
{
    if (owner == owner_)
        return;
    Cup& played = *this;
    waiting_[owner_] = std::exchange(played, waiting_[owner]);
    owner_ = owner;
}

void CupManager::PrepareFromScript(const ScriptValueRef& cup)
{
    Clear();
    lua_State* state = cup.Interpreter();
    ScriptStackGuard guard(state);

    const ScriptValueRef cupName = cup.GetField("Name"), list = cup.GetField("Races");
    name = cupName.IsString() ? cupName.ToString() : "?";
    size = list.IsTable() ? std::min(list.Length(), kMaxRaces) : 0;
    currentRace = 1;
    fresh = true;
    aiHandicapLevel = cup.GetFieldInt("AIHandicapLevel");
    aiUpgradeLevel = cup.GetFieldFloat("AIUpgradeLevel");

    for (int i = 0; i < size; ++i)
    {
        ScriptStackGuard raceGuard(state);
        const ScriptValueRef entry = ScriptValueRef::FromIndex(list, i + 1);
        Race& race = races[i];
        race.level = entry.GetFieldInt("Level");
        race.laps = entry.GetFieldInt("Laps");
        race.startPosition = entry.GetFieldInt("StartPosition");
        race.locked = i != 0;
        race.hasHandicap = IsNumber(entry.GetField("AIHandicapLevel"));
        race.aiHandicapLevel = race.hasHandicap ? entry.GetFieldInt("AIHandicapLevel") : 0;
        race.hasUpgrade = IsNumber(entry.GetField("AIUpgradeLevel"));
        race.aiUpgradeLevel = race.hasUpgrade ? entry.GetFieldFloat("AIUpgradeLevel") : 0.0f;
        if (IsNumber(entry.GetField("Rules")))
        {
            race.rules = entry.GetFieldInt("Rules");
            race.eventType = IsNumber(entry.GetField("EventType")) ? entry.GetFieldInt("EventType") : 0;
        }
        race.name = LevelName(state, race.level);
        ReadNextRaces(race, entry.GetField("NextIndex"), i, size);
    }
}

void CupManager::StorePlaces() const
{
    const auto store = [](const std::string& owner, const Cup& cup)
    {
        PropertyDb* table = TableOf(owner);
        // A cup that is over would go on if its owner has already chosen more races for the next one.
        const bool isCurrent = table && table->GetInt("Count") == cup.size;
        for (int i = 0; table && i < kMaxRaces * kDrivers; ++i)
        {
            const int place = isCurrent ? cup.races[i / kDrivers].positions[i % kDrivers] : 0;
            table->SetByte(kPlaces, static_cast<uint8_t>(place), i);
        }
    };
    for (const auto& [owner, cup] : waiting_)
        store(owner, cup);
    store(owner_, *this);
}

void CupManager::Continue()
{
    const PropertyDb* table = TableOf(owner_);
    for (int race = 1; table && race <= size; ++race)
    {
        PostRace results;
        for (int driver = 0; driver < kDrivers; ++driver)
        {
            const int place = table->GetByte(kPlaces, (race - 1) * kDrivers + driver);
            results.playerPosition[driver] = place;
            results.racePoints[driver] = PointsForPlace(place);
            numDrivers = place != 0 ? std::max(numDrivers, driver + 1) : numDrivers;
        }
        if (results.playerPosition[0] == 0)
            return;
        currentRace = race;
        RecordRaceResult(results);
    }
}

const CupManager::Race* CupManager::FindRace(int race) const
{
    return race >= 1 && race <= size ? &races[race - 1] : nullptr;
}

CupManager::Race* CupManager::FindRace(int race)
{
    return race >= 1 && race <= size ? &races[race - 1] : nullptr;
}

void CupManager::SortStandings()
{
    std::sort(standings.begin(), standings.begin() + numDrivers,
              [](const Standing& a, const Standing& b)
              { return a.points != b.points ? a.points > b.points : a.driver < b.driver; });
}

void CupManager::RecordRaceResult(const PostRace& results)
{
    Race* race = FindRace(currentRace);
    for (int i = 0; i < numDrivers; ++i)
    {
        auto& [driver, points] = standings[i];
        points += results.racePoints[driver];
        if (race)
            race->positions[driver] = results.playerPosition[driver];
    }
    if (race)
    {
        race->completed = true;
        for (const int next : {race->next, race->alternativeNext})
            if (Race* opened = FindRace(next))
                opened->locked = false;
    }
    fresh = false;
    SortStandings();
}

int CupManager::GetNextRace(int choice) const
{
    const Race* race = FindRace(currentRace);
    return !race ? 0 : choice == 0 ? race->next : race->alternativeNext;
}

bool CupManager::HasNextRace(int choice) const
{
    return GetNextRace(choice) != 0;
}

bool CupManager::AdvanceRace(int choice)
{
    currentRace = GetNextRace(choice);
    return currentRace != 0;
}

bool CupManager::IsFinished() const
{
    // A player who quit the last race still has to run it.
    const Race* race = FindRace(currentRace);
    return !fresh && (!race || race->completed) && !HasNextRace(0) && !HasNextRace(1);
}

bool CupManager::IsRaceLocked(int race) const
{
    const Race* found = FindRace(race);
    return found && found->locked;
}

bool CupManager::IsRaceCompleted(int race) const
{
    const Race* found = FindRace(race);
    return found && found->completed;
}

std::string CupManager::GetRaceName(int race) const
{
    const Race* found = FindRace(race);
    return found ? found->name : "?";
}

float CupManager::GetRaceAIUpgradeLevel(int race) const
{
    const Race* found = FindRace(race);
    return found && found->hasUpgrade ? found->aiUpgradeLevel : aiUpgradeLevel;
}

int CupManager::GetRaceAIHandicapLevel(int race) const
{
    const Race* found = FindRace(race);
    return found && found->hasHandicap ? found->aiHandicapLevel : aiHandicapLevel;
}

int CupManager::GetCupPoints(int driver) const
{
    const auto found = std::ranges::find(standings, driver, &Standing::driver);
    return found == standings.end() ? 0 : found->points;
}

int CupManager::GetCupPosition(int driver) const
{
    const int points = GetCupPoints(driver);
    return 1 + static_cast<int>(std::ranges::count_if(standings, [points](const Standing& standing)
                                                      { return standing.points > points; }));
}

int CupManager::GetRacePosition(int driver, int race) const
{
    const Race* found = FindRace(race);
    return found && driver >= 0 && driver < kDrivers ? found->positions[driver] : 0;
}
