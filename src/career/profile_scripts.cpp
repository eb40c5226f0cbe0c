// Gives menu scripts access to the career: PlayerProfile:GetMoney() and so on.

#include "career/player_profile.h"
#include "career/script_flag.h"

#include <cmath>

namespace
{
using P = PlayerProfile;

// Getter and setter for a field of the block. Values too large for the field are truncated.
template <auto field> auto Get(P& profile)
{
    return static_cast<int>(profile.block.*field);
}
template <auto field> void Set(P& profile, int value)
{
    profile.block.*field = static_cast<std::remove_reference_t<decltype(profile.block.*field)>>(value);
}
template <int which> bool IsWelcomeDisplayed(P& profile)
{
    return profile.block.welcomeDisplayed[which - 1] != 0;
}
template <int which> void SetWelcomeDisplayed(P& profile, ScriptFlag displayed)
{
    profile.block.welcomeDisplayed[which - 1] = displayed;
}

int CountCups(const P& profile)
{
    int count = 0;
    for (int c = 1; c <= P::kNumClasses; ++c)
        count += profile.GetClass(c)->numCups;
    return count;
}

int GetPreviousRaceSubClass(P& profile)
{
    const ProfileBlock& block = profile.block;
    if (const int cup = block.previousCup.GetCup())
        return profile.GetCupSubClass(block.previousClass, cup);
    if (const int event = block.previousCup.GetEvent())
        return profile.GetEventSubClass(block.previousClass, event);
    return 0;
}

int GetAverageRaceRank(P& profile)
{
    const ProfileBlock& block = profile.block;
    return block.racesCounted
               ? static_cast<uint32_t>(block.positionSum) / static_cast<uint32_t>(block.racesCounted)
               : 0;
}

ScriptResults GetMission(P& profile, lua_State* state, int number)
{
    const P::Mission mission = profile.GetMission(number);
    lua_pushinteger(state, mission.done);
    lua_pushinteger(state, mission.wanted);
    return {2};
}

const MethodTableEntry kMethods[] = {
    Method<&P::Reset>("StartCareer"),
    Method<&P::GetName>("GetName"),
    Method<[](P& p, std::u16string name) { p.SetName(name); }>("SetName"),
    Method<Get<&ProfileBlock::gender>>("GetGender"),
    Method<Set<&ProfileBlock::gender>>("SetGender"),
    Method<Get<&ProfileBlock::helmet>>("GetHelmet"),
    Method<Set<&ProfileBlock::helmet>>("SetHelmet"),
    Method<Get<&ProfileBlock::suit>>("GetSuit"),
    Method<Set<&ProfileBlock::suit>>("SetSuit"),
    Method<Get<&ProfileBlock::difficulty>>("GetDifficulty"),
    Method<Set<&ProfileBlock::difficulty>>("SetDifficulty"),
    Method<Get<&ProfileBlock::money>>("GetMoney"),
    Method<Set<&ProfileBlock::money>>("SetMoney"),
    Method<&P::AddMoney>("AddMoney"),
    Method<&P::SubtractMoneyCars>("SubtractMoneyCars"),
    Method<&P::SubtractMoneyUpgrades>("SubtractMoneyUpgrades"),
    Method<&P::Reset>("Defaults"),
    Method<[](P& p, int amount) { return p.block.money >= amount; }>("EnoughMoney"),
    Method<&P::CanBuyCarFromClass>("CanBuyCarFromClass"),
    Method<&P::GetLevelPosition>("GetLevelPosition"),
    Method<&P::SetLevelPosition>("SetLevelPosition"),
    Method<&P::IsLevelLocked>("IsLevelLocked"),
    Method<[](P& p, int level, ScriptFlag locked) { p.SetLevelLocked(level, locked); }>("SetLevelLocked"),
    Method<&P::IsClassLocked>("IsClassLocked"),
    Method<[](P& p, int c, ScriptFlag locked) { p.SetClassLocked(c, locked); }>("SetClassLocked"),
    Method<&P::IsSubClassLocked>("IsSubClassLocked"),
    Method<&P::GetCupPosition>("GetCupPosition"),
    Method<&P::SetCupPosition>("SetCupPosition"),
    Method<&P::IsCupLocked>("IsCupLocked"),
    Method<[](P& p, int c, int cup, ScriptFlag locked) { p.SetCupLocked(c, cup, locked); }>("SetCupLocked"),
    Method<&P::GetEventPosition>("GetEventPosition"),
    Method<&P::SetEventPosition>("SetEventPosition"),
    Method<&P::IsEventLocked>("IsEventLocked"),
    Method<[](P& p, int c, int event, ScriptFlag locked) { p.SetEventLocked(c, event, locked); }>(
        "SetEventLocked"),
    Method<&P::GetCupSubClass>("GetCupSubClass"),
    Method<&P::GetEventSubClass>("GetEventSubClass"),
    Method<&P::GetWorstSubClassPosition>("GetWorstSubClassPosition"),
    Method<&P::ResetActiveCup>("ResetActiveCup"),
    Method<[](P&) { return 8; }>("GetNumDrivers"),
    Method<[](P&) { return P::kNumClasses; }>("GetNumClasses"),
    Method<[](P& p, int c) { return p.GetClass(c) ? p.GetClass(c)->numCups : 0; }>("GetNumCups"),
    Method<[](P& p, int c) { return p.GetClass(c) ? p.GetClass(c)->numEvents : 0; }>("GetNumEvents"),
    Method<[](P& p) { return CountCups(p); }>("GetNumTotalCups"),
    Method<[](P& p) { return static_cast<int>(p.positions.size()) - CountCups(p); }>("GetNumTotalEvents"),
    Method<[](P& p) { return static_cast<int>(p.positions.size()); }>("GetNumTotalLevels"),
    Method<[](P& p) { return p.block.activeCar != 0; }>("IsCarSelected"),
    Method<[](P& p) { return p.block.activeCar - 1; }>("GetActiveCar"),
    Method<[](P& p, int car) { p.block.activeCar = static_cast<uint8_t>(car + 1); }>("SetActiveCar"),
    Method<Get<&ProfileBlock::activeClass>>("GetActiveClass"),
    Method<Set<&ProfileBlock::activeClass>>("SetActiveClass"),
    Method<[](P& p) { return p.block.activeCup.GetCup(); }>("GetActiveCup"),
    Method<[](P& p, int cup) { p.block.activeCup = CupOrEvent::Cup(cup); }>("SetActiveCup"),
    Method<[](P& p) { return p.block.activeCup.GetEvent(); }>("GetActiveEvent"),
    Method<[](P& p, int event) { p.block.activeCup = CupOrEvent::Event(event); }>("SetActiveEvent"),
    Method<Get<&ProfileBlock::previousClass>>("GetPreviousRaceClass"),
    Method<GetPreviousRaceSubClass>("GetPreviousRaceSubClass"),
    Method<[](P& p) { return p.block.previousCup.GetCup(); }>("GetPreviousRaceCup"),
    Method<[](P& p) { return p.block.previousCup.GetEvent(); }>("GetPreviousRaceEvent"),
    Method<Get<&ProfileBlock::previousRace>>("GetPreviousRaceIndex"),
    Method<[](P& p) { return p.block.autosaveEnabled != 0; }>("IsAutosaveEnabled"),
    Method<[](P& p, ScriptFlag enabled) { p.block.autosaveEnabled = enabled; }>("SetAutosaveEnabled"),
    Method<Get<&ProfileBlock::autosaveSlot>>("GetAutosaveSlot"),
    Method<&P::SetAutosaveSlot>("SetAutosaveSlot"),
    Method<[](P& p) { return p.hasSlot; }>("HasSlot"),
    Method<[](P& p, int c) { p.UnlockSubClassCups(c, 1); }>("UnlockClassLevels"),
    Method<Get<&ProfileBlock::moneySpentCars>>("GetMoneySpentCars"),
    Method<Get<&ProfileBlock::moneySpentUpgrades>>("GetMoneySpentUpgrades"),
    Method<Get<&ProfileBlock::firstPlaces>>("GetNumGoldPosition"),
    Method<Get<&ProfileBlock::secondPlaces>>("GetNumSilverPosition"),
    Method<Get<&ProfileBlock::thirdPlaces>>("GetNumBronzePosition"),
    Method<GetAverageRaceRank>("GetAverageRaceRank"),
    Method<Get<&ProfileBlock::cupRestarts>>("GetNumCupRestart"),
    Method<Get<&ProfileBlock::timesThrownOut>>("GetNumRagdolled"),
    Method<[](P& p) { return std::round(p.block.distanceFlown); }>("GetTotalRagDollFlyDistance"),
    Method<GetMission>("GetMission"),
    Method<IsWelcomeDisplayed<1>>("IsCareerWelcome1Displayed"),
    Method<IsWelcomeDisplayed<2>>("IsCareerWelcome2Displayed"),
    Method<IsWelcomeDisplayed<3>>("IsCareerWelcome3Displayed"),
    Method<SetWelcomeDisplayed<1>>("SetCareerWelcome1Displayed"),
    Method<SetWelcomeDisplayed<2>>("SetCareerWelcome2Displayed"),
    Method<SetWelcomeDisplayed<3>>("SetCareerWelcome3Displayed"),
};
} // namespace

void PlayerProfile::BindToScripts(ScriptState& scripts)
{
    ClassBind::BindGlobal(scripts.Interpreter(), *this, {kMethods});
    scripts.RunFile("data/Scripts/Classes.ked");
}
